global using Bramwick.Core;
global using Emberwatch.Engine;
global using HVT;

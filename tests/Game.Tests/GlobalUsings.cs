global using Bramwick.Core;
global using HVT;

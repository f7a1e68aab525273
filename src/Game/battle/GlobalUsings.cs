global using Emberwatch.Engine;

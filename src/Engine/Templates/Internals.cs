using System.Runtime.CompilerServices;

[assembly: InternalsVisibleTo("Emberwatch.Engine.Tests")]
[assembly: InternalsVisibleTo("Emberwatch.Game.Tests")]
[assembly: InternalsVisibleTo("Emberwatch.Server.Tests")]

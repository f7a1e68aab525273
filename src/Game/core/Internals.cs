using System.Runtime.CompilerServices;

[assembly: InternalsVisibleTo("Emberwatch.Game.Tests")]

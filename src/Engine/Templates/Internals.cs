using System.Runtime.CompilerServices;

[assembly: InternalsVisibleTo("Emberwatch.Engine.Tests")]

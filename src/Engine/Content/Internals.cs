using System.Runtime.CompilerServices;

[assembly: InternalsVisibleTo("Emberwatch.ContentBuilder")]
[assembly: InternalsVisibleTo("Emberwatch.ContentBuilder.Tests")]
[assembly: InternalsVisibleTo("Emberwatch.Engine.Tests")]

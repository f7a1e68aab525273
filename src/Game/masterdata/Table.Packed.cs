using Emberwatch.Engine;

namespace HVT;

public static partial class Table
{
    /// <summary>Loads every table from the built content, where they lie enciphered.</summary>
    public static Task LoadAsync() => LoadAll(static path =>
        Task.FromResult(Assets.Has(path) && Assets.Text(path) is { } packed ? AesEncryption.Decrypt(packed) : null));
}

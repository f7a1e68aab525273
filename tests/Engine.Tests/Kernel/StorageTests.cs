namespace Emberwatch.Engine.Tests.Kernel;

public sealed class StorageTests
{
    [Theory]
    [InlineData(false, "700")]
    [InlineData(true, "755")]
    public void The_default_data_folder_is_private_and_a_custom_one_keeps_its_permissions(bool isCustom, string permissions)
    {
        // The default folder can be redirected only on Linux. Elsewhere, the test would use the developer's own.
        if (!OperatingSystem.IsLinux())
            return;
        var parentFolder = Directory.CreateTempSubdirectory("emberwatch-test").FullName;
        var folder = Path.Combine(parentFolder, Storage.AppName);
        Directory.CreateDirectory(folder);
        File.SetUnixFileMode(folder, (UnixFileMode)0b111_101_101);
        var originalVariables = (Environment.GetEnvironmentVariable("XDG_DATA_HOME"), Environment.GetEnvironmentVariable("EMBERWATCH_DATA"));
        Set(parentFolder, isCustom ? folder : null);
        try
        {
            Assert.Equal((folder, permissions), (Storage.FindFolder(), Convert.ToString((int)File.GetUnixFileMode(folder), 8)));
        }
        finally
        {
            Set(originalVariables.Item1, originalVariables.Item2);
            Directory.Delete(parentFolder, recursive: true);
        }

        static void Set(string? systemDataFolder, string? customFolder)
        {
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", systemDataFolder);
            Environment.SetEnvironmentVariable("EMBERWATCH_DATA", customFolder);
        }
    }
}

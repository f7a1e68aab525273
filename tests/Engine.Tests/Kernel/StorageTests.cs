namespace Emberwatch.Engine.Tests.Kernel;

public sealed class StorageTests
{
    [Theory]
    [InlineData(false, "700")]
    [InlineData(true, "755")]
    public void The_default_data_folder_is_private_and_a_custom_one_keeps_its_permissions(bool isChosen, string rights)
    {
        // The default folder can be redirected only on Linux. Elsewhere, the test would use the developer's own.
        if (!OperatingSystem.IsLinux())
            return;
        var place = Directory.CreateTempSubdirectory("emberwatch-test").FullName;
        var folder = Path.Combine(place, Storage.AppName);
        Directory.CreateDirectory(folder);
        File.SetUnixFileMode(folder, (UnixFileMode)0b111_101_101);
        var before = (Environment.GetEnvironmentVariable("XDG_DATA_HOME"), Environment.GetEnvironmentVariable("EMBERWATCH_DATA"));
        Set(place, isChosen ? folder : null);
        try
        {
            Assert.Equal((folder, rights), (Storage.FindFolder(), Convert.ToString((int)File.GetUnixFileMode(folder), 8)));
        }
        finally
        {
            Set(before.Item1, before.Item2);
            Directory.Delete(place, recursive: true);
        }

        static void Set(string? systemDataFolder, string? customFolder)
        {
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", systemDataFolder);
            Environment.SetEnvironmentVariable("EMBERWATCH_DATA", customFolder);
        }
    }
}

using System.Globalization;
using System.Runtime.InteropServices;

// Numbers always have a decimal point, whatever the system's language.
CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
if (!Assets.Mount())
    return 1;
try
{
    if (HVT.PictureCommand.Run(args) || HVT.FightCommand.Run(args) || HVT.BattleCommand.Run(args) || HVT.DaysCommand.Run(args) || HVT.CheckCommand.Run(args) || HVT.TouchCommand.Run(args))
        return Environment.ExitCode;
    if (args is not ([] or ["harness"]))
    {
        Console.Error.WriteLine($"Unknown command or missing arguments: \"{string.Join(' ', args)}\". Commands: picture TEMPLATE FILE, fight FILE, battle STAGE, days NUMBER, check, touch. Without a command, the game starts.");
        return 2;
    }
    HVT.DevelopmentBuild.SetClock();
    SystemLibraries.RequireOpenSsl();
    if (!SingleInstance.TryLock())
        return 0;
    Log.AddFile(Storage.GetPath("log.txt"));
    Log.Info("Emberwatch", $"{Bramwick.Core.BuildManager.Build} on {RuntimeInformation.OSDescription}, {RuntimeInformation.ProcessArchitecture}. Times are UTC.");
    // Load in the background while the window opens.
    Renderer.PreloadPages("scene_title", "first");
    Template.PrecompileAll("UI/Intro").Forget();
    HVT.LocalServices.StartInBackground();
    HVT.GameManager.Preload();
    HVT.CompositionRoot.Install();
    WindowHost.Run("Emberwatch", LoadFirstScene, File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "icon.png")));
    return 0;
}
catch (Exception error) when (error.GetBaseException() is TemplateException or PlatformNotSupportedException or DllNotFoundException)
{
    // The game can't start: show the reason in one line, without a stack trace.
    StartFailure.Report(error.GetBaseException() is DllNotFoundException missing ? SystemLibraries.GetMissingLibraryMessage(missing) : error.GetBaseException().Message.Split('\n')[0]);
    return 1;
}
finally
{
    Task.Run(HVT.LocalServices.StopAsync).Wait(TimeSpan.FromSeconds(3));
    SingleInstance.Unlock();
}

void LoadFirstScene()
{
    var scene = HVT.IntroSceneManager.SceneName;
    HVT.DevelopmentBuild.AttachConsole();
    HVT.DevelopmentBuild.ChooseScene(args, ref scene);
    Scenes.Load(scene);
}

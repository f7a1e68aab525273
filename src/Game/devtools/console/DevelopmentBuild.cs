using System.Diagnostics;
using Bramwick.QA;
using Vey.Engine;

namespace HVT;

/// <summary>
/// Features of development builds: the developer console, and a clock that can be set to another day (EMBERWATCH_DAYS=3
/// is three days ahead). In release builds, the compiler removes all calls to these methods.
/// </summary>
public static class DevelopmentBuild
{
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void SetClock()
    {
        if (double.TryParse(Environment.GetEnvironmentVariable("EMBERWATCH_DAYS"), out var days))
            ServerTime.Clock = new ShiftedClock(TimeSpan.FromDays(days));
    }

    /// <summary>Logs all requests to the platform service and their responses. Passwords and tokens are masked.</summary>
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void EnablePlatformLog() => VeyLogger.LogLevel = VeyLogger.Level.Any;

    /// <summary>Creates the console. Call this before the first scene is loaded.</summary>
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void AttachConsole()
    {
        QAManager.Initialize();
        QAManager.RegisterQaFunctions<QaFunction_Global>(dontDestroyOnLoad: true);
        Scenes.Loaded += static scene =>
        {
            if (scene == nameof(ESceneName.Outgame))
                QAManager.RegisterQaFunctions<QaFunction_Outgame>(dontDestroyOnLoad: false);
            else if (scene == nameof(ESceneName.Ingame))
                QAManager.RegisterQaFunctions<QaFunction_Ingame>(dontDestroyOnLoad: false);
        };
        Log.Info("Console", "Return opens the console, Q its buttons.");
    }

    /// <summary>Starts the test scene for server calls if the argument is "harness".</summary>
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void ChooseScene(string[] args, ref string scene)
    {
        if (args is not ["harness"])
            return;
        scene = "Harness";
        Scenes.Register(scene, static () => Template.Create("Dev/Harness"));
    }

    private sealed class ShiftedClock(TimeSpan ahead) : TimeProvider
    {
        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + ahead;
    }
}

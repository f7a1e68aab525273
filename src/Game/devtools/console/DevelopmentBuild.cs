using System.Diagnostics;
using System.Globalization;
using Bramwick.QA;
using Vey.Engine;

namespace HVT;

/// <summary>
/// What only a development build has: the console with its commands, and a clock that can be set to another day
/// (EMBERWATCH_DAYS=3 is in three days). A release build carries the classes, but nothing there attaches them.
/// </summary>
public static class DevelopmentBuild
{
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void SetClock()
    {
        if (double.TryParse(Environment.GetEnvironmentVariable("EMBERWATCH_DAYS"), CultureInfo.InvariantCulture, out var days))
            ServerTime.Clock = new ShiftedClock(TimeSpan.FromDays(days));
    }

    /// <summary>What was sent to the platform and what it answered, secrets masked.</summary>
    [Conditional(QAManager.DEFINE_CONDITION)]
    public static void LogPlatform() => VeyLogger.LogLevel = VeyLogger.Level.Any;

    /// <summary>Before the first scene is loaded.</summary>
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

    /// <summary>"harness" opens the scene that calls every service by hand.</summary>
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

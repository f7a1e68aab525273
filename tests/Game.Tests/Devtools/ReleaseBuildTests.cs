#undef INCLUDE_DEBUG_CONSOLE // compiles this file as in a release build
using Bramwick.QA;

namespace Emberwatch.Game.Tests.Devtools;

public sealed class ReleaseBuildTests : UiTestBase
{
    [Fact]
    public void A_release_build_has_no_console_and_runs_no_commands()
    {
        var before = QAManager.GetStringCommandList().Count;
        var ran = false;
        QAManager.Initialize();
        QAManager.Register(new StringCommand("/cheat", "", () => ran = true));
        QAManager.RegisterQaFunctions<QaFunction_Global>(dontDestroyOnLoad: false);
        DevelopmentBuild.AttachConsole();
        QAManager.RunStringCommand("/cheat");
        QAManager.RunStringCommand("/Help");
        Assert.Equal((false, null, before), (ran, Canvas_QAController.Instance, QAManager.GetStringCommandList().Count));
        Assert.Empty(LogLines);
    }
}

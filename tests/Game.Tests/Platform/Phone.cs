using Emberwatch.Engine;
using Emberwatch.Server;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>A phone that can be switched off and on, and the real services beside it.</summary>
public abstract class Phone : IDisposable
{
    private readonly PlayerFolder _folder = new();

    protected Phone()
    {
        Project.MountContent();
        SwitchOn();
    }

    protected static void SwitchOn()
    {
        HeadlessHost.Begin();
        Preferences.Reload();
        TarnSdk.Reload();
        VeyLogger.LogLevel = VeyLogger.Level.Any;
        Assert.True(Finish(TarnSdk.InitAsync()));
    }

    protected static T Finish<T>(Task<T> task) => HeadlessHost.Finish(task);

    public void Dispose()
    {
        HeadlessHost.Finish(LocalServices.StopAsync());
        TarnSdk.Reload();
        HeadlessHost.Begin();
        _folder.Dispose();
    }
}

using Emberwatch.Engine;

namespace Vey.Engine.Http;

/// <summary>Carries one request over to the game's next frame.</summary>
internal sealed class VeyHttpClientMono(WebTransfer request) : Component
{
    private readonly TaskCompletionSource source = new();

    public Task Sent => source.Task;

    protected override void OnStart() => Send().Forget();

    /// <summary>Whoever waits hears of it even if this component is gone by then.</summary>
    private async Task Send()
    {
        await request.SendAsync();
        DestroyNow();
        source.TrySetResult();
    }
}

namespace Vey.Engine.Tarn.Service;

/// <summary>Forwards calls to the optional push message module. Does nothing in builds without it.</summary>
public static class TarnMessageService
{
    private const string Module = "Vey.Engine.Tarn.Message";

    public static Task RegisterTokenAsync() => Run(nameof(RegisterTokenAsync));

    public static Task RegisterTopicAsync(List<string> subscription, List<string> unsubscription) => Run(nameof(RegisterTopicAsync), subscription, unsubscription);

    public static Task ClearAsync() => Run(nameof(ClearAsync));

    private static Task Run(string operation, params object[] arguments) =>
        VeyReflectionUtil.CallStatic(Module, Module + ".TarnMessageInternal", operation)?.DynamicInvoke(arguments) as Task ?? Task.CompletedTask;
}

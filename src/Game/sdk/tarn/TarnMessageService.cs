namespace Vey.Engine.Tarn.Service;

/// <summary>Forwards calls to the optional push message module. Does nothing in builds without it.</summary>
public static class TarnMessageService
{
    private const string ModuleName = "Vey.Engine.Tarn.Message";

    public static Task RegisterTokenAsync() => InvokeAsync(nameof(RegisterTokenAsync));

    public static Task RegisterTopicAsync(List<string> subscription, List<string> unsubscription) => InvokeAsync(nameof(RegisterTopicAsync), subscription, unsubscription);

    public static Task ClearAsync() => InvokeAsync(nameof(ClearAsync));

    private static Task InvokeAsync(string operation, params object[] arguments) =>
        VeyReflectionUtil.CallStatic(ModuleName, ModuleName + ".TarnMessageInternal", operation)?.DynamicInvoke(arguments) as Task ?? Task.CompletedTask;
}

namespace Qel.Network;

/// <summary>What a single call leaves out. No option means that nothing is left out.</summary>
public sealed class ApiCallOption(
    bool disableApiErrorHandler = false,
    bool disableOnWillExecute = false,
    bool disableOnDidCompplete = false,
    bool disableOnStartApi = false,
    bool disableOnEndApi = false)
{
    public static readonly ApiCallOption AllDisableOption = new(true, true, true, true, true);

    /// <summary>A failure goes back to the caller in the record, without a dialog.</summary>
    public bool DisableApiErrorHandler { get; } = disableApiErrorHandler;
    public bool DisableOnWillExecute { get; } = disableOnWillExecute;
    public bool DisableOnDidCompplete { get; } = disableOnDidCompplete;
    public bool DisableOnStartApi { get; } = disableOnStartApi;
    public bool DisableOnEndApi { get; } = disableOnEndApi;
}

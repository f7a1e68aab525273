namespace Qel.Network;

/// <summary>Disables the error handler or individual events for a call.</summary>
public sealed class ApiCallOption(
    bool disableApiErrorHandler = false,
    bool disableOnWillExecute = false,
    bool disableOnDidCompplete = false,
    bool disableOnStartApi = false,
    bool disableOnEndApi = false)
{
    public static readonly ApiCallOption AllDisableOption = new(true, true, true, true, true);

    /// <summary>Returns errors to the caller instead of showing a dialog.</summary>
    public bool DisableApiErrorHandler { get; } = disableApiErrorHandler;
    public bool DisableOnWillExecute { get; } = disableOnWillExecute;
    public bool DisableOnDidCompplete { get; } = disableOnDidCompplete;
    public bool DisableOnStartApi { get; } = disableOnStartApi;
    public bool DisableOnEndApi { get; } = disableOnEndApi;
}

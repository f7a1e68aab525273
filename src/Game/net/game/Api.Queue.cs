using Qel.Network;

namespace Qel.Common.Network;

public sealed partial class Api
{
    private readonly QueueTicketManager _queueTicketManager = new(16);
    private bool _enableAPIParallelExecutionSuppression = true;

    /// <summary>If true (the default), calls run one at a time, otherwise in parallel.</summary>
    public static void SetAPIParallelExecutionSuppressionEnable(bool enable)
    {
        Instance._enableAPIParallelExecutionSuppression = enable;
        Instance.LogInfo($"EnableAPIParallelExecutionSuppression:{enable}");
    }

    /// <summary>Runs calls one at a time. A call keeps its place in the queue during retries and dialogs.</summary>
    protected override async Task<IApiRequest<TReq, TRes>> ExecuteAsync<TReq, TRes>(
        ApiRequest<TReq, TRes> apiRequest, AsyncUnaryCallFunc<TReq, TRes> asyncUnaryCallFunc, string serviceName, string methodName,
        CancellationToken ct, ApiCallOption? callOption, IApiErrorHandler? errorHandler)
    {
        if (!_enableAPIParallelExecutionSuppression)
            return await base.ExecuteAsync(apiRequest, asyncUnaryCallFunc, serviceName, methodName, ct, callOption, errorHandler);
        // Take the ticket before the first await, so that the tickets are in the order of the calls.
        var ticket = _queueTicketManager.AddTicket();
        var sessionCt = SessionCancellationToken;
        try
        {
            await WaitExecutingTicketAsync(ticket, serviceName, methodName, ct);
            ThrowIfSessionEnded(sessionCt);
            return await base.ExecuteAsync(apiRequest, asyncUnaryCallFunc, serviceName, methodName, ct, callOption, errorHandler);
        }
        catch (OperationCanceledException) when (sessionCt.IsCancellationRequested && !ct.IsCancellationRequested)
        {
            ThrowIfSessionEnded(sessionCt); // the game returned to the title, which canceled the call's dialog
            throw;
        }
        finally
        {
            _queueTicketManager.RemoveTicket(ticket);
        }
    }

    private async Task WaitExecutingTicketAsync(QueueTicketManager.QueueTicket ticket, string serviceName, string methodName, CancellationToken ct)
    {
        if (!_queueTicketManager.ShouldWait(ticket))
            return;
        var name = $"[ tid:{ticket.Id} ] {serviceName}:{methodName}";
        LogInfo("START WAIT" + name);
        try
        {
            await _queueTicketManager.WaitExecutingTicketAsync(ticket, ct);
        }
        catch (OperationCanceledException)
        {
            LogInfo("CANCEL WAIT" + name);
            throw;
        }
        LogInfo("END WAIT" + name);
    }
}

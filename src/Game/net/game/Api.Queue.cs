using Qel.Network;

namespace Qel.Common.Network;

public sealed partial class Api
{
    private readonly QueueTicketManager _queueTicketManager = new(16);
    private bool _enableAPIParallelExecutionSuppression = true;

    /// <summary>Whether calls run one at a time. They do unless someone turns it off.</summary>
    public static void SetAPIParallelExecutionSuppressionEnable(bool enable)
    {
        Instance._enableAPIParallelExecutionSuppression = enable;
        Instance.LogInfo($"EnableAPIParallelExecutionSuppression:{enable}");
    }

    /// <summary>A call keeps its turn through repeats and dialogs: the next one starts when it has ended.</summary>
    protected override async Task<IApiRequest<TReq, TRes>> ExecuteAsync<TReq, TRes>(
        ApiRequest<TReq, TRes> apiRequest, AsyncUnaryCallFunc<TReq, TRes> asyncUnaryCallFunc, string serviceName, string methodName,
        CancellationToken ct, ApiCallOption? callOption, IApiErrorHandler? errorHandler)
    {
        if (!_enableAPIParallelExecutionSuppression)
            return await base.ExecuteAsync(apiRequest, asyncUnaryCallFunc, serviceName, methodName, ct, callOption, errorHandler);
        // Before the first wait: the order of the tickets is the order of the calls.
        var ticket = _queueTicketManager.AddTicket();
        var session = Session;
        try
        {
            await WaitExecutingTicketAsync(ticket, serviceName, methodName, ct);
            EndWithSession(session);
            return await base.ExecuteAsync(apiRequest, asyncUnaryCallFunc, serviceName, methodName, ct, callOption, errorHandler);
        }
        catch (OperationCanceledException) when (session.IsCancellationRequested && !ct.IsCancellationRequested)
        {
            EndWithSession(session); // a dialog that nobody will answer any more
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

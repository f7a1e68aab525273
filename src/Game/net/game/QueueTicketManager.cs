namespace Qel.Common.Network;

/// <summary>Queues calls in the order in which they were made. The first ticket belongs to the running call.</summary>
public sealed class QueueTicketManager(int orderInitSize)
{
    private readonly List<QueueTicket> _tickets = new(orderInitSize);
    private int _nextTicketId;

    public sealed record QueueTicket(int Id);

    public QueueTicket? ExecutingTicket => _tickets.Count > 0 ? _tickets[0] : null;

    public QueueTicket AddTicket()
    {
        var ticket = new QueueTicket(_nextTicketId);
        _nextTicketId = _nextTicketId + 1 == int.MaxValue ? 0 : _nextTicketId + 1;
        _tickets.Add(ticket);
        return ticket;
    }

    public void RemoveTicket(QueueTicket ticket) => _tickets.Remove(ticket);

    public bool ShouldWait(QueueTicket ticket) => ExecutingTicket != ticket;

    public Task WaitExecutingTicketAsync(QueueTicket ticket, CancellationToken ct) => Async.Until(() => !ShouldWait(ticket), ct);
}

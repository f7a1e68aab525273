using Emberwatch.Server.Content;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal sealed class SystemService(ServerOptions options) : Qels.Common.Proto.Api.System.SystemBase
{
    public override Task<SystemCheckResponse> Check(SystemCheckRequest request, ServerCallContext context) => Task.FromResult(new SystemCheckResponse
    {
        MaintenanceInfo = new MaintenanceInfo { InMaintenance = options.InMaintenance, Message = options.InMaintenance ? "The server is in maintenance." : "" },
        // Must equal the client's defaults. Otherwise, the client would close its connection to apply the new values.
        KeepAliveTimeMilliseconds = 60000,
        KeepAliveTimeoutMilliseconds = 5000,
    });

    public override Task<Empty> GetMetadata(Empty request, ServerCallContext context) => Task.FromResult(new Empty());

    public override Task<Empty> CheckApp(Empty request, ServerCallContext context) => Task.FromResult(new Empty());

    public override Task<GetServerTimeResponse> GetServerTime(Empty request, ServerCallContext context) =>
        Task.FromResult(new GetServerTimeResponse { ServerTime = options.Clock.GetUtcNow().ToUnixTimeMilliseconds() });
}

internal sealed class HealthService : Health.HealthBase
{
    private static readonly HealthCheckResponse s_servingResponse = new() { Status = HealthCheckResponse.Types.ServingStatus.Serving };

    public override Task<HealthCheckResponse> Check(HealthCheckRequest request, ServerCallContext context) => Task.FromResult(s_servingResponse);

    public override async Task Watch(HealthCheckRequest request, IServerStreamWriter<HealthCheckResponse> responseStream, ServerCallContext context)
    {
        await responseStream.WriteAsync(s_servingResponse);
        try
        {
            await Task.Delay(Timeout.Infinite, context.CancellationToken);
        }
        catch (OperationCanceledException)
        {
            // Nothing left to do: the client has disconnected.
        }
    }
}

internal sealed class MasterService(MasterFiles files) : Master.MasterBase
{
    public override Task<MasterGetResponse> Get(Empty request, ServerCallContext context) =>
        Task.FromResult(new MasterGetResponse { MasterTag = files.CreateManifest(context.Host) });
}

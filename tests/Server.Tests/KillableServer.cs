using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Emberwatch.Server.Calls;
using HVT;

namespace Emberwatch.Server.Tests;

/// <summary>Runs the server in a separate process, which can be killed at any time, even in the middle of a call.</summary>
internal sealed class KillableServer : IDisposable
{
    private readonly Process _process;

    private KillableServer(Process process) => _process = process;

    /// <summary>
    /// Arguments: folder, pass phrase, port, and optionally the method and step at which the process kills itself.
    /// </summary>
    private static async Task Main(string[] args)
    {
        await using var server = await GameServer.StartAsync(new ServerOptions
        {
            Folder = args[0],
            PassPhrase = args[1],
            LaunchToken = args[1],
            AppId = PlatformSettings.Current.AppId,
            AppKey = PlatformSettings.Current.AppKey,
            AppSecret = PlatformSettings.Current.AppSecret,
            Port = int.Parse(args[2], CultureInfo.InvariantCulture),
            OnCallStep = (method, step) =>
            {
                if (args.Length > 3 && method == args[3] && step.ToString() == args[4])
                    Process.GetCurrentProcess().Kill();
            },
        });
        Console.WriteLine(server.Address);
        await Console.In.ReadToEndAsync(); // runs until the test ends, which closes the input
    }

    public static KillableServer Start(string folder, string passPhrase, int port, string? method = null, CallStep? killStep = null)
    {
        var start = new ProcessStartInfo(Environment.GetEnvironmentVariable("DOTNET_HOST_PATH") ?? "dotnet") { RedirectStandardInput = true, RedirectStandardOutput = true };
        start.Environment["DOTNET_EnableDiagnostics"] = "0"; // a killed runtime would leave its diagnostics files behind
        start.ArgumentList.Add(typeof(KillableServer).Assembly.Location);
        foreach (var argument in new[] { folder, passPhrase, port.ToString(CultureInfo.InvariantCulture), method, killStep?.ToString() })
            if (argument is not null)
                start.ArgumentList.Add(argument);
        var process = Process.Start(start)!;
        if (process.StandardOutput.ReadLine() is null)
            throw new InvalidOperationException("The server process did not start.");
        return new KillableServer(process);
    }

    public static int GetFreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }

    public bool HasExited => _process.HasExited;

    public void Dispose()
    {
        if (!_process.HasExited)
            _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
    }
}

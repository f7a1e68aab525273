using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

/// <summary>Checks whether the platform service is under maintenance.</summary>
public sealed class TarnInspection
{
    public Task<TarnInspectionResult> CheckAsync() => TarnInspectionService.CheckAsync();
}

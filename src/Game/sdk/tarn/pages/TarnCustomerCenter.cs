using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

/// <summary>Help.</summary>
public sealed class TarnCustomerCenter
{
    /// <summary>Ends when the player closes the page.</summary>
    public Task OpenAsync(FormType formType, string? languageIso) => TarnCustomerCenterService.OpenCustomerCenter(formType, languageIso);
}

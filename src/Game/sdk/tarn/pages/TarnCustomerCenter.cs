using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

public sealed class TarnCustomerCenter
{
    /// <summary>Opens a contact form. The task completes when the player closes the page.</summary>
    public Task OpenAsync(FormType formType, string? languageIso) => TarnCustomerCenterService.OpenCustomerCenter(formType, languageIso);
}

using Vey.Engine.Device;

namespace Vey.Engine.Tarn.Service;

/// <summary>The available contact forms.</summary>
public enum FormType
{
    Board = 0,
    Mail = 1,
}

public static class TarnCustomerCenterService
{
    public static Task OpenCustomerCenter(FormType formType, string? languageIso)
    {
        var member = TarnAuthService.Data.LoggedMember;
        var query = new OrderedDictionary<string, object?>
        {
            ["force_lang"] = string.IsNullOrEmpty(languageIso) ? TarnUtil.GetDeviceLanguageIso() : languageIso,
            ["app_id"] = TarnSettings.AppId,
            ["app_ver"] = VeyUtil.AppVer,
            ["user_type"] = "TARN",
            ["os_ver"] = VeyDevice.OSVersion,
            ["locale"] = DeviceProfile.Current.Culture.Name,
            ["device_name"] = DeviceProfile.Current.Model,
            ["sdk_cd"] = "TARN2.0",
            ["type_cd"] = formType == FormType.Board ? "b" : "m",
            ["store_cd"] = TarnUtil.StoreCd,
            ["jailbreak_yn"] = "N",
        };
        if (member is not null)
        {
            query["member_id"] = member.MemberId;
            query["user_name"] = $"{member.MemberId}_{member.RegPath}";
        }
        query["login_yn"] = TarnAuthService.ToYesNo(member is not null);
        return PlatformPage.ShowAsync("CustomerCenter", PlatformPage.GetUrl("/www/mobile/help/cs", query));
    }
}

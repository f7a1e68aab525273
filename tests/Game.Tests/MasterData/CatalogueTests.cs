using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Newtonsoft.Json.Linq;
using Qel.Common.Master;

namespace Emberwatch.Game.Tests.MasterData;

public sealed class CatalogueTests : IDisposable
{
    private readonly PlayerFolder _folder = new();

    public void Dispose()
    {
        Machine.CloseGame();
        _folder.Dispose();
    }

    [Fact]
    public void The_shops_catalogue_comes_from_the_game_server()
    {
        Machine.OpenGame();
        HeadlessHost.Finish(MasterManager.UpdateMasterAsync(default));
        Assert.NotEmpty(JObject.Parse(MasterManager.GetMasterDataJson("shop_item")));
        Assert.NotEqual("", MasterManager.MasterVersion);
    }
}

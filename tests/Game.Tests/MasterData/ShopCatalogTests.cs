/*
 * Starts the game, lets MasterManager update its master data, and expects shop items and a version
 * afterwards.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Newtonsoft.Json.Linq;
using Qel.Common.Master;

namespace Emberwatch.Game.Tests.MasterData;

public sealed class ShopCatalogTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public void Dispose()
    {
        // The game stops first, so that it no longer runs when its folder is disposed.
        GameProcess.Stop();
        _folder.Dispose();
    }

    [Fact]
    public void The_shop_catalog_comes_from_the_game_server()
    {
        GameProcess.Start();
        HeadlessHost.RunUntilCompleted(MasterManager.UpdateMasterAsync(default));
        // Parse also throws if the text isn't a JSON object.
        Assert.NotEmpty(JObject.Parse(MasterManager.GetMasterDataJson("shop_item")));
        Assert.NotEqual("", MasterManager.MasterVersion);
    }
}

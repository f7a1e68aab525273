using Emberwatch.Engine;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class ReferenceTests
{
    public ReferenceTests() => GameContent.Load();

    [Fact]
    public void Rows_name_only_keys_texts_and_sprites_that_exist()
    {
        using var faults = new Faults();
        var sink = Log.Sink;
        Log.Sink = (_, _, message) => faults.Need(false, message);
        try
        {
            Table.VerifyInfo();
        }
        finally
        {
            Log.Sink = sink;
        }
    }

    /// <summary>Other tests rely on this and don't look for missing rows.</summary>
    [Fact]
    public void Every_reward_template_and_timeline_exists_and_can_be_shown()
    {
        using var faults = new Faults();
        foreach (var (row, fault) in RowReferences.Missing())
            faults.Need(false, $"{row.GetType().Name}, row {row.Row}: {fault}");
    }
}

namespace Emberwatch.Engine;

/// <summary>A collider that a trigger touches, with copies of its counters. If those have changed, it was disabled since.</summary>
internal struct Contact
{
    public Collider Other;
    public int Order, Farewells;
    public bool Told;
}

/// <summary>
/// Detects which trigger contacts began or ended since the last physics step, then notifies the listeners: first of
/// ended contacts, then of new ones. No listener runs during detection, so listeners can change the scene freely.
/// </summary>
internal static class ContactKeeper
{
    private static readonly List<News> s_ends = [], s_begins = [], s_telling = [];
    private static readonly List<Collider> s_triggers = [], s_near = [], s_fresh = [];
    private static int s_mark = 1; // the solver uses marks 0 and 1

    // If a layer can touch at most this many colliders, its triggers are tested against each of them. For hundreds of gems that
    // can only touch the hero, this is faster than a spatial query for each gem.
    private const int Few = 6;
    private static readonly List<Collider> s_all = [];
    private static readonly List<Collider>[] s_ofLayer = [.. Enumerable.Range(0, 32).Select(static _ => new List<Collider>())];
    private static readonly List<Collider>?[] s_few = new List<Collider>?[32];
    private static readonly List<Collider>[] s_fewLists = [.. Enumerable.Range(0, 32).Select(static _ => new List<Collider>(Few))];

    /// <summary>A contact event, with copies of the colliders' counters. If one has changed, that collider was disabled.</summary>
    private readonly record struct News(Collider One, int OneOrder, int OneFarewells, Collider Other, int OtherOrder, int OtherFarewells);

    /// <summary>Ends all contacts of a trigger that is being disabled. Listeners are notified in the next physics step.</summary>
    public static void Leave(Collider it)
    {
        if (it.Contacts is not { Count: > 0 } contacts)
            return;
        foreach (var contact in contacts)
            End(it, contact);
        contacts.Clear();
    }

    public static void Step()
    {
        s_triggers.Clear();
        PhysicsWorld.Triggers.CollectAll(s_triggers);
        CountLayers();
        foreach (var trigger in s_triggers)
            Compare(trigger);
        s_near.Clear();
        s_fresh.Clear();
        Tell(s_ends, begin: false);
        Tell(s_begins, begin: true);
    }

    private static void Compare(Collider trigger)
    {
        s_near.Clear();
        if (s_few[trigger.Object.Layer] is { } few)
        {
            foreach (var other in few)
                if (other.Min.X <= trigger.Max.X && other.Max.X >= trigger.Min.X && other.Min.Y <= trigger.Max.Y && other.Max.Y >= trigger.Min.Y)
                    s_near.Add(other);
        }
        else
        {
            PhysicsWorld.Solids.Collect(trigger.Min, trigger.Max, s_near);
            PhysicsWorld.Triggers.Collect(trigger.Min, trigger.Max, s_near);
        }
        var contacts = trigger.Contacts;
        if ((s_near.Count == 0 || s_near.Count == 1 && s_near[0] == trigger) && contacts is not { Count: > 0 })
            return;

        var mark = ++s_mark;
        var listens = Listens(trigger);
        s_fresh.Clear();
        foreach (var other in s_near)
        {
            // If both are triggers, the older one lists the contact.
            if (other == trigger || other.IsTrigger && other.Order < trigger.Order || !PhysicsWorld.Meet(trigger, other)
                || !listens && !Listens(other) || other.Body is { } body && body == trigger.Body || !trigger.Touches(other))
                continue;
            other.Mark = mark;
            s_fresh.Add(other);
        }

        if (contacts is not null)
        {
            var kept = 0;
            for (var i = 0; i < contacts.Count; i++)
            {
                var contact = contacts[i];
                if (contact.Other.Mark != mark || contact.Order != contact.Other.Order)
                {
                    End(trigger, contact);
                    continue;
                }
                contact.Other.Mark = 0; // already listed, so not a new contact
                contacts[kept++] = contact;
            }
            contacts.RemoveRange(kept, contacts.Count - kept);
        }

        // Report older colliders first: the spatial index returns them in arbitrary order.
        if (s_fresh.Count > 1)
            s_fresh.Sort(static (one, other) => one.Order.CompareTo(other.Order));
        foreach (var other in s_fresh)
        {
            if (other.Mark != mark)
                continue;
            (trigger.Contacts ??= []).Add(new Contact { Other = other, Order = other.Order, Farewells = other.Farewells });
            s_begins.Add(new News(trigger, trigger.Order, trigger.Farewells, other, other.Order, other.Farewells));
        }
    }

    /// <summary>For each layer, lists the colliders it can touch if there are at most <see cref="Few"/>.</summary>
    private static void CountLayers()
    {
        foreach (var layer in s_ofLayer)
            layer.Clear();
        s_all.Clear();
        PhysicsWorld.Solids.CollectAll(s_all);
        foreach (var it in s_all)
            s_ofLayer[it.Object.Layer].Add(it);
        foreach (var it in s_triggers)
            s_ofLayer[it.Object.Layer].Add(it);
        for (var layer = 0; layer < s_few.Length; layer++)
        {
            s_few[layer] = null;
            var (met, count) = (PhysicsWorld.MetBy(layer), 0);
            for (var other = 0; other < s_ofLayer.Length && count <= Few; other++)
                if ((met >> other & 1) != 0)
                    count += s_ofLayer[other].Count;
            if (s_ofLayer[layer].Count == 0 || count > Few)
                continue;
            var few = s_few[layer] = s_fewLists[layer];
            few.Clear();
            for (var other = 0; other < s_ofLayer.Length; other++)
                if ((met >> other & 1) != 0)
                    few.AddRange(s_ofLayer[other]);
        }
        s_all.Clear();
    }

    private static void End(Collider trigger, in Contact contact)
    {
        if (contact.Told)
            s_ends.Add(new News(trigger, trigger.Order, trigger.Farewells, contact.Other, contact.Order, contact.Farewells));
    }

    private static void Tell(List<News> news, bool begin)
    {
        if (news.Count == 0)
            return;
        s_telling.AddRange(news);
        news.Clear(); // contacts that a listener ends now are reported in the next step
        foreach (var it in s_telling)
        {
            if (begin && !MarkTold(it))
                continue;
            if (it.One.Farewells == it.OneFarewells)
                TellListeners(it.One, it.Other, begin);
            // The first listener may have deactivated the other object.
            if (it.Other.Farewells == it.OtherFarewells)
                TellListeners(it.Other, it.One, begin);
        }
        s_telling.Clear();
    }

    /// <summary>Marks a new contact as reported. False if it has already ended.</summary>
    private static bool MarkTold(in News news)
    {
        if (news.One.Order != news.OneOrder || !news.One.Running || news.Other.Order != news.OtherOrder || !news.Other.Running)
            return false;
        var contacts = news.One.Contacts!;
        for (var i = contacts.Count - 1; i >= 0; i--)
            if (contacts[i].Other == news.Other && contacts[i].Order == news.OtherOrder)
            {
                contacts[i] = contacts[i] with { Told = true };
                return true;
            }
        return false;
    }

    private static bool Listens(Collider it) => Listens(it.Object) || it.Body is { } body && body.Object != it.Object && Listens(body.Object);

    private static bool Listens(SceneObject it)
    {
        var components = it.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is IContactListener)
                return true;
        return false;
    }

    private static void TellListeners(Collider own, Collider other, bool begin)
    {
        var body = own.Body?.Object;
        TellListeners(own.Object, other, begin);
        if (body is not null && body != own.Object)
            TellListeners(body, other, begin);
    }

    private static void TellListeners(SceneObject it, Collider other, bool begin)
    {
        var components = it.Components;
        for (var i = 0; i < components.Count && it.Alive(); i++)
            if (components[i] is IContactListener listener)
                Guard.Run(listener, other, begin ? static (it, other) => it.ContactBegin(other) : static (it, other) => it.ContactEnd(other));
    }
}

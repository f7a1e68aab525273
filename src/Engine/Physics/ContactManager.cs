namespace Emberwatch.Engine;

/// <summary>
/// A collider that a trigger touches. If the stored numbers differ from the collider's current ones, it has been disabled since.
/// </summary>
internal struct Contact
{
    public Collider Other;
    public int ActivationNumber, DeactivationCount;
    public bool IsReported;
}

/// <summary>
/// Detects which trigger contacts began or ended since the last physics step, then notifies the listeners: first of
/// ended contacts, then of new ones. No listener runs during detection, so listeners can change the scene freely.
/// </summary>
internal static class ContactManager
{
    private static readonly List<ContactEvent> s_endEvents = [], s_beginEvents = [], s_dispatchedEvents = [];
    private static readonly List<Collider> s_triggers = [], s_nearbyColliders = [], s_touchedColliders = [];
    private static int s_lastVisitMark = 1; // starts at 1, because the solver uses the visit marks 0 and 1

    // Triggers that can touch at most this many colliders are tested against each of them, without a spatial query. This is
    // faster for hundreds of gems that can only touch the hero.
    private const int MaxBruteForceTests = 6;
    private static readonly List<Collider> s_solids = [];
    private static readonly List<Collider>[] s_collidersByLayer = [.. Enumerable.Range(0, 32).Select(static _ => new List<Collider>())];
    private static readonly List<Collider>?[] s_contactCandidatesByLayer = new List<Collider>?[32];
    private static readonly List<Collider>[] s_candidateListPool = [.. Enumerable.Range(0, 32).Select(static _ => new List<Collider>(MaxBruteForceTests))];

    /// <summary>
    /// A contact that began or ended, to be reported to the listeners. If the stored numbers differ from a collider's current
    /// ones, that collider has been disabled since.
    /// </summary>
    private readonly record struct ContactEvent(Collider Trigger, int TriggerActivationNumber, int TriggerDeactivationCount, Collider Other, int OtherActivationNumber, int OtherDeactivationCount);

    /// <summary>Ends all contacts of a trigger that is being disabled. Listeners are notified in the next physics step.</summary>
    public static void EndContacts(Collider trigger)
    {
        if (trigger.Contacts is not { Count: > 0 } contacts)
            return;
        foreach (var contact in contacts)
            End(trigger, contact);
        contacts.Clear();
    }

    public static void Step()
    {
        s_triggers.Clear();
        PhysicsWorld.Triggers.GetAll(s_triggers);
        FindContactCandidates();
        foreach (var trigger in s_triggers)
            UpdateContacts(trigger);
        s_nearbyColliders.Clear();
        s_touchedColliders.Clear();
        Dispatch(s_endEvents, begin: false);
        Dispatch(s_beginEvents, begin: true);
    }

    private static void UpdateContacts(Collider trigger)
    {
        s_nearbyColliders.Clear();
        if (s_contactCandidatesByLayer[trigger.Object.Layer] is { } candidates)
        {
            foreach (var other in candidates)
                if (other.Min.X <= trigger.Max.X && other.Max.X >= trigger.Min.X && other.Min.Y <= trigger.Max.Y && other.Max.Y >= trigger.Min.Y)
                    s_nearbyColliders.Add(other);
        }
        else
        {
            PhysicsWorld.Solids.Query(trigger.Min, trigger.Max, s_nearbyColliders);
            PhysicsWorld.Triggers.Query(trigger.Min, trigger.Max, s_nearbyColliders);
        }
        var contacts = trigger.Contacts;
        if ((s_nearbyColliders.Count == 0 || s_nearbyColliders.Count == 1 && s_nearbyColliders[0] == trigger) && contacts is not { Count: > 0 })
            return;

        var mark = ++s_lastVisitMark;
        var hasListener = HasListener(trigger);
        s_touchedColliders.Clear();
        foreach (var other in s_nearbyColliders)
        {
            // If two triggers touch, only the older one lists the contact: skip older triggers here.
            if (other == trigger || other.IsTrigger && other.ActivationNumber < trigger.ActivationNumber || !PhysicsWorld.CanCollide(trigger, other)
                || !hasListener && !HasListener(other) || other.Body is { } body && body == trigger.Body || !trigger.Overlaps(other))
                continue;
            other.VisitMark = mark;
            s_touchedColliders.Add(other);
        }

        if (contacts is not null)
        {
            var keptCount = 0;
            for (var i = 0; i < contacts.Count; i++)
            {
                var contact = contacts[i];
                if (contact.Other.VisitMark != mark || contact.ActivationNumber != contact.Other.ActivationNumber)
                {
                    End(trigger, contact);
                    continue;
                }
                contact.Other.VisitMark = 0; // clear the mark: this contact is already listed, so the loop below must not add it again
                contacts[keptCount++] = contact;
            }
            contacts.RemoveRange(keptCount, contacts.Count - keptCount);
        }

        // Report contacts in a fixed order, oldest collider first: the spatial index returns the colliders in arbitrary order.
        if (s_touchedColliders.Count > 1)
            s_touchedColliders.Sort(static (one, other) => one.ActivationNumber.CompareTo(other.ActivationNumber));
        foreach (var other in s_touchedColliders)
        {
            if (other.VisitMark != mark)
                continue;
            (trigger.Contacts ??= []).Add(new Contact { Other = other, ActivationNumber = other.ActivationNumber, DeactivationCount = other.DeactivationCount });
            s_beginEvents.Add(new ContactEvent(trigger, trigger.ActivationNumber, trigger.DeactivationCount, other, other.ActivationNumber, other.DeactivationCount));
        }
    }

    /// <summary>
    /// Finds the colliders that each layer can touch. Skips layers that can touch more than <see cref="MaxBruteForceTests"/>.
    /// </summary>
    private static void FindContactCandidates()
    {
        foreach (var layer in s_collidersByLayer)
            layer.Clear();
        s_solids.Clear();
        PhysicsWorld.Solids.GetAll(s_solids);
        foreach (var collider in s_solids)
            s_collidersByLayer[collider.Object.Layer].Add(collider);
        foreach (var collider in s_triggers)
            s_collidersByLayer[collider.Object.Layer].Add(collider);
        for (var layer = 0; layer < s_contactCandidatesByLayer.Length; layer++)
        {
            s_contactCandidatesByLayer[layer] = null;
            var (mask, count) = (PhysicsWorld.GetCollisionMask(layer), 0);
            for (var other = 0; other < s_collidersByLayer.Length && count <= MaxBruteForceTests; other++)
                if ((mask >> other & 1) != 0)
                    count += s_collidersByLayer[other].Count;
            if (s_collidersByLayer[layer].Count == 0 || count > MaxBruteForceTests)
                continue;
            var candidates = s_contactCandidatesByLayer[layer] = s_candidateListPool[layer];
            candidates.Clear();
            for (var other = 0; other < s_collidersByLayer.Length; other++)
                if ((mask >> other & 1) != 0)
                    candidates.AddRange(s_collidersByLayer[other]);
        }
        s_solids.Clear();
    }

    private static void End(Collider trigger, in Contact contact)
    {
        if (contact.IsReported)
            s_endEvents.Add(new ContactEvent(trigger, trigger.ActivationNumber, trigger.DeactivationCount, contact.Other, contact.ActivationNumber, contact.DeactivationCount));
    }

    private static void Dispatch(List<ContactEvent> events, bool begin)
    {
        if (events.Count == 0)
            return;
        s_dispatchedEvents.AddRange(events);
        events.Clear(); // clear first: listeners can add events, which are reported in the next step
        foreach (var contactEvent in s_dispatchedEvents)
        {
            if (begin && !TryMarkReported(contactEvent))
                continue;
            if (contactEvent.Trigger.DeactivationCount == contactEvent.TriggerDeactivationCount)
                NotifyListeners(contactEvent.Trigger, contactEvent.Other, begin);
            // The first listener may have deactivated the other object.
            if (contactEvent.Other.DeactivationCount == contactEvent.OtherDeactivationCount)
                NotifyListeners(contactEvent.Other, contactEvent.Trigger, begin);
        }
        s_dispatchedEvents.Clear();
    }

    /// <summary>
    /// Marks a new contact as reported, so that its end is reported as well. Returns false if it has already ended.
    /// </summary>
    private static bool TryMarkReported(in ContactEvent contactEvent)
    {
        if (contactEvent.Trigger.ActivationNumber != contactEvent.TriggerActivationNumber || !contactEvent.Trigger.IsRunning || contactEvent.Other.ActivationNumber != contactEvent.OtherActivationNumber || !contactEvent.Other.IsRunning)
            return false;
        var contacts = contactEvent.Trigger.Contacts!;
        for (var i = contacts.Count - 1; i >= 0; i--)
            if (contacts[i].Other == contactEvent.Other && contacts[i].ActivationNumber == contactEvent.OtherActivationNumber)
            {
                contacts[i] = contacts[i] with { IsReported = true };
                return true;
            }
        return false;
    }

    private static bool HasListener(Collider collider) => HasListener(collider.Object) || collider.Body is { } body && body.Object != collider.Object && HasListener(body.Object);

    private static bool HasListener(SceneObject target)
    {
        var components = target.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is IContactListener)
                return true;
        return false;
    }

    private static void NotifyListeners(Collider collider, Collider other, bool begin)
    {
        var body = collider.Body?.Object;
        NotifyListeners(collider.Object, other, begin);
        if (body is not null && body != collider.Object)
            NotifyListeners(body, other, begin);
    }

    private static void NotifyListeners(SceneObject target, Collider other, bool begin)
    {
        var components = target.Components;
        for (var i = 0; i < components.Count && target.IsAlive(); i++)
            if (components[i] is IContactListener listener)
                ExceptionGuard.Run(listener, other, begin ? static (it, other) => it.OnContactBegin(other) : static (it, other) => it.OnContactEnd(other));
    }
}

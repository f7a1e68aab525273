using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>Sorting layers of the battlefield, from back to front. Templates use their names: <c>sortLayer="Air"</c>.</summary>
public static class SortLayers
{
    public static readonly SortLayer Ground = new(0);

    /// <summary>Flat decoration like paths, water or planks.</summary>
    public static readonly SortLayer Flat = new(1);
    public static readonly SortLayer Wall = new(2);

    /// <summary>Shadows, warnings and effects on the ground.</summary>
    public static readonly SortLayer Area = new(3);

    /// <summary>Upright objects. Those that stand lower on the screen are drawn in front.</summary>
    public static readonly SortLayer Default = new(4);

    /// <summary>Projectiles and effects.</summary>
    public static readonly SortLayer Air = new(5);

    /// <summary>Damage numbers, health bars, and particles in front of the camera.</summary>
    public static readonly SortLayer Top = new(6);

    [ModuleInitializer]
    internal static void RegisterNames() =>
        SortLayer.SetNames(nameof(Ground), nameof(Flat), nameof(Wall), nameof(Area), nameof(Default), nameof(Air), nameof(Top));
}

using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>What covers what on the battlefield, from the ground up. Templates say it by name: <c>sortLayer="Air"</c>.</summary>
public static class Sorting
{
    public static readonly SortLayer Ground = new(0);

    /// <summary>Trodden earth, water, planks.</summary>
    public static readonly SortLayer Flat = new(1);
    public static readonly SortLayer Wall = new(2);

    /// <summary>Shadows, warnings, burning ground.</summary>
    public static readonly SortLayer Area = new(3);

    /// <summary>Everything that stands, by its foot.</summary>
    public static readonly SortLayer Default = new(4);

    /// <summary>Shots and effects.</summary>
    public static readonly SortLayer Air = new(5);

    /// <summary>Numbers, bars, leaves before the camera.</summary>
    public static readonly SortLayer Top = new(6);

    [ModuleInitializer]
    internal static void Name() =>
        SortLayer.Name(nameof(Ground), nameof(Flat), nameof(Wall), nameof(Area), nameof(Default), nameof(Air), nameof(Top));
}

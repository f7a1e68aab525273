using System.Buffers.Binary;

namespace Emberwatch.Engine;

/// <summary>
/// The QOA audio format ("Quite OK Audio"): 3.2 bits per sample and fast to decode. It keeps the exact number of samples, so
/// that loops are seamless. A frame contains 256 slices of 20 samples per channel and can be decoded on its own.
/// </summary>
public static class Qoa
{
    private const int SamplesPerSlice = 20;
    internal const int SamplesPerFrame = 256 * SamplesPerSlice;
    internal const int FileHeaderSize = 8;
    private const uint Magic = 0x716f6166;

    private static readonly int[] s_scaleFactors = [1, 7, 21, 45, 84, 138, 211, 304, 421, 562, 731, 928, 1157, 1419, 1715, 2048];
    private static readonly int[] s_dequantTable = [.. from scale in s_scaleFactors from step in (double[])[0.75, -0.75, 2.5, -2.5, 4.5, -4.5, 7, -7] select (int)Math.Round(scale * step, MidpointRounding.AwayFromZero)];
    private static readonly byte[] s_quantTable = [7, 7, 7, 5, 5, 3, 3, 1, 0, 0, 2, 2, 4, 4, 6, 6, 6];

    public static (int Channels, int SampleRate, int SamplesPerChannel) ReadHeader(ReadOnlySpan<byte> file)
    {
        if (file.Length < FileHeaderSize + 8 || BinaryPrimitives.ReadUInt32BigEndian(file) != Magic)
            throw new InvalidDataException("Not a QOA file.");
        var frameHeader = BinaryPrimitives.ReadUInt32BigEndian(file[FileHeaderSize..]);
        var (channels, rate, samplesPerChannel) = ((int)(frameHeader >> 24), (int)(frameHeader & 0xffffff), BinaryPrimitives.ReadInt32BigEndian(file[4..]));
        if (channels is not (1 or 2) || rate == 0 || samplesPerChannel <= 0 || file.Length < (long)samplesPerChannel * channels * 8 / SamplesPerSlice)
            throw new InvalidDataException("The QOA file is truncated or has an invalid header.");
        return (channels, rate, samplesPerChannel);
    }

    /// <summary>Returns all samples, with interleaved channels.</summary>
    public static short[] Decode(ReadOnlySpan<byte> file)
    {
        var (channels, _, samplesPerChannel) = ReadHeader(file);
        var samples = new short[samplesPerChannel * channels];
        var (offset, done) = (FileHeaderSize, 0);
        while (done < samples.Length)
        {
            var (bytes, length) = DecodeFrame(file[offset..], samples.AsSpan(done), channels);
            offset += bytes;
            done += length * channels;
        }

        return samples;
    }

    /// <summary>Returns the number of bytes read and the number of samples per channel.</summary>
    internal static (int Bytes, int Length) DecodeFrame(ReadOnlySpan<byte> data, Span<short> samples, int channels)
    {
        var length = BinaryPrimitives.ReadUInt16BigEndian(data[4..]);
        if (data[0] != channels || length == 0)
            throw new InvalidDataException("A QOA frame has an invalid header.");
        Span<Predictor> predictors = stackalloc Predictor[channels];
        var offset = 8;
        foreach (ref var predictor in predictors)
        {
            predictor = Predictor.Read(data[offset..]);
            offset += 16;
        }

        for (var start = 0; start < length; start += SamplesPerSlice)
        {
            for (var channel = 0; channel < channels; channel++, offset += 8)
            {
                var slice = BinaryPrimitives.ReadUInt64BigEndian(data[offset..]);
                var steps = s_dequantTable.AsSpan((int)(slice >> 60) * 8, 8);
                ref var predictor = ref predictors[channel];
                var end = Math.Min(start + SamplesPerSlice, length) * channels + channel;
                for (var i = start * channels + channel; i < end; i += channels)
                {
                    var step = steps[(int)(slice >> 57) & 7];
                    var sample = Math.Clamp(predictor.Predict() + step, short.MinValue, short.MaxValue);
                    samples[i] = (short)sample;
                    predictor.UpdateWeights(sample, step);
                    slice <<= 3;
                }
            }
        }

        return (offset, length);
    }

    /// <param name="samples">Samples with interleaved channels.</param>
    public static byte[] Encode(ReadOnlySpan<short> samples, int channels, int rate)
    {
        var total = samples.Length / channels;
        using var file = new MemoryStream(total * channels / 2 + 64);
        Span<byte> word = stackalloc byte[8];
        BinaryPrimitives.WriteUInt32BigEndian(word, Magic);
        BinaryPrimitives.WriteInt32BigEndian(word[4..], total);
        file.Write(word);

        Span<Predictor> predictors = stackalloc Predictor[channels];
        predictors.Fill(Predictor.Initial);
        var scales = new int[channels];
        for (var start = 0; start < total; start += SamplesPerFrame)
        {
            var length = Math.Min(SamplesPerFrame, total - start);
            var sliceCount = (length + SamplesPerSlice - 1) / SamplesPerSlice;
            BinaryPrimitives.WriteUInt32BigEndian(word, (uint)channels << 24 | (uint)rate);
            BinaryPrimitives.WriteUInt16BigEndian(word[4..], (ushort)length);
            BinaryPrimitives.WriteUInt16BigEndian(word[6..], (ushort)(8 + channels * (16 + sliceCount * 8)));
            file.Write(word);
            foreach (ref readonly var predictor in predictors)
                predictor.Write(file);

            for (var sliceStart = start; sliceStart < start + length; sliceStart += SamplesPerSlice)
            {
                for (var channel = 0; channel < channels; channel++)
                {
                    var count = Math.Min(SamplesPerSlice, start + length - sliceStart);
                    var bits = EncodeSlice(samples[(sliceStart * channels)..], channels, channel, count, ref predictors[channel], ref scales[channel]);
                    BinaryPrimitives.WriteUInt64BigEndian(word, bits);
                    file.Write(word);
                }
            }
        }

        return file.ToArray();
    }

    /// <summary>Tries all 16 scale factors, starting with the previous one, and returns the slice with the smallest error.</summary>
    private static ulong EncodeSlice(ReadOnlySpan<short> samples, int channels, int channel, int count, ref Predictor predictor, ref int lastScale)
    {
        var bestError = long.MaxValue;
        var (bestBits, bestPredictor, bestScale) = (0ul, predictor, lastScale);
        for (var attempt = 0; attempt < 16; attempt++)
        {
            var scale = (lastScale + attempt) & 15;
            var inverse = (65536L + s_scaleFactors[scale] - 1) / s_scaleFactors[scale];
            var steps = s_dequantTable.AsSpan(scale * 8, 8);
            var trial = predictor;
            var bits = (ulong)scale;
            var error = 0L;
            for (var i = 0; i < count && error < bestError; i++)
            {
                int target = samples[i * channels + channel];
                var predicted = trial.Predict();
                var residual = target - predicted;
                var ratio = (int)Math.Clamp((residual * inverse + (1 << 15)) >> 16, -8, 8);
                if (ratio == 0 && residual < 0)
                    ratio = -1; // the table has no zero step, and its entry for 0 is positive
                var code = s_quantTable[ratio + 8];
                var sample = Math.Clamp(predicted + steps[code], short.MinValue, short.MaxValue);
                long difference = target - sample;
                var penalty = trial.WeightPenalty;
                error += difference * difference + penalty * penalty;
                trial.UpdateWeights(sample, steps[code]);
                bits = bits << 3 | code;
            }

            if (error >= bestError)
                continue;
            (bestError, bestPredictor, bestScale) = (error, trial, scale);
            bestBits = bits << (SamplesPerSlice - count) * 3;
        }

        (predictor, lastScale) = (bestPredictor, bestScale);
        return bestBits;
    }

    /// <summary>Predicts the next sample from the last four, and adapts its weights to the prediction error (LMS filter).</summary>
    private struct Predictor
    {
        private int _history0, _history1, _history2, _history3, _weight0, _weight1, _weight2, _weight3;

        public static readonly Predictor Initial = new() { _weight2 = -(1 << 13), _weight3 = 1 << 14 };

        public readonly int Predict() => (_history0 * _weight0 + _history1 * _weight1 + _history2 * _weight2 + _history3 * _weight3) >> 13;

        /// <summary>
        /// Penalty for large weights, which could soon overflow 16 bits. 0 for normal weights. It is added to the encoding error,
        /// so that the encoder avoids such weights.
        /// </summary>
        public readonly long WeightPenalty => Math.Max(0, (((long)_weight0 * _weight0 + (long)_weight1 * _weight1 + (long)_weight2 * _weight2 + (long)_weight3 * _weight3) >> 18) - 0x8ff);

        public void UpdateWeights(int sample, int step)
        {
            var delta = step >> 4;
            _weight0 += _history0 < 0 ? -delta : delta;
            _weight1 += _history1 < 0 ? -delta : delta;
            _weight2 += _history2 < 0 ? -delta : delta;
            _weight3 += _history3 < 0 ? -delta : delta;
            (_history0, _history1, _history2, _history3) = (_history1, _history2, _history3, sample);
        }

        public static Predictor Read(ReadOnlySpan<byte> data)
        {
            static int ReadValue(ReadOnlySpan<byte> data, int i) => BinaryPrimitives.ReadInt16BigEndian(data[(i * 2)..]);
            return new Predictor
            {
                _history0 = ReadValue(data, 0),
                _history1 = ReadValue(data, 1),
                _history2 = ReadValue(data, 2),
                _history3 = ReadValue(data, 3),
                _weight0 = ReadValue(data, 4),
                _weight1 = ReadValue(data, 5),
                _weight2 = ReadValue(data, 6),
                _weight3 = ReadValue(data, 7),
            };
        }

        public readonly void Write(Stream file)
        {
            Span<byte> data = stackalloc byte[16];
            ReadOnlySpan<int> state = [_history0, _history1, _history2, _history3, _weight0, _weight1, _weight2, _weight3];
            for (var i = 0; i < 8; i++)
                BinaryPrimitives.WriteInt16BigEndian(data[(i * 2)..], (short)state[i]);
            file.Write(data);
        }
    }
}

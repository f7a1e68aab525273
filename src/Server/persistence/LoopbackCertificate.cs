using System.Net;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// TLS certificate for the loopback interface, created on this machine. The private key of its root is discarded, so that nobody
/// can issue another certificate that the game trusts.
/// </summary>
internal static class LoopbackCertificate
{
    private const int ChecksumLength = 2 * SHA256.HashSizeInBytes;

    // Half of the validity period. Some systems reject server certificates that are valid for more than 825 days.
    private static readonly TimeSpan s_halfValidityPeriod = TimeSpan.FromDays(400);
    private static readonly TimeSpan s_renewalPeriod = TimeSpan.FromDays(30);

    /// <returns>The certificate, and its root in PEM format.</returns>
    public static (X509Certificate2 Certificate, string Root) LoadOrCreate(string folder, TimeProvider clock)
    {
        var (path, rootsPath) = (Path.Combine(folder, "certificate.pem"), Path.Combine(folder, GameServer.RootCertificateFile));
        var now = clock.GetUtcNow();
        if (File.Exists(path) && File.Exists(rootsPath))
            try
            {
                var (pem, root) = (File.ReadAllText(path), File.ReadAllText(rootsPath));
                // Verify the checksum before parsing, because damaged files can cause any exception. The checksum also
                // proves that certificate and root match. If they didn't, all logins would fail until the certificate expires.
                if (pem.Length > ChecksumLength && pem.EndsWith(GetChecksum(pem[..^ChecksumLength], root), StringComparison.Ordinal)
                    && X509Certificate2.CreateFromPem(pem, pem) is var certificate && certificate.NotBefore < now && now < certificate.NotAfter - s_renewalPeriod)
                    return (PrepareForTls(certificate), root);
            }
            catch (Exception e) when (e is CryptographicException or IOException or UnauthorizedAccessException)
            {
                // The certificate is unreadable: create a new one below.
            }
        return Create(path, rootsPath, now);
    }

    private static (X509Certificate2, string) Create(string path, string rootsPath, DateTimeOffset now)
    {
        // Let the validity start far in the past. Clients check it with the system clock, which may be behind the server's
        // clock, or be set back later.
        var (from, to) = ((now < DateTimeOffset.UtcNow ? now : DateTimeOffset.UtcNow) - s_halfValidityPeriod, now + s_halfValidityPeriod);
        using var rootKey = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var rootRequest = new CertificateRequest("CN=Emberwatch on this machine", rootKey, HashAlgorithmName.SHA256);
        rootRequest.CertificateExtensions.Add(new X509BasicConstraintsExtension(true, true, 0, true));
        rootRequest.CertificateExtensions.Add(new X509KeyUsageExtension(X509KeyUsageFlags.KeyCertSign, true));
        rootRequest.CertificateExtensions.Add(new X509SubjectKeyIdentifierExtension(rootRequest.PublicKey, false));
        using var root = rootRequest.CreateSelfSigned(from, to);

        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256);
        var names = new SubjectAlternativeNameBuilder();
        names.AddDnsName("localhost");
        names.AddIpAddress(IPAddress.Loopback);
        names.AddIpAddress(IPAddress.IPv6Loopback);
        request.CertificateExtensions.Add(names.Build());
        request.CertificateExtensions.Add(new X509BasicConstraintsExtension(false, false, 0, true));
        request.CertificateExtensions.Add(new X509KeyUsageExtension(X509KeyUsageFlags.DigitalSignature, true));
        request.CertificateExtensions.Add(new X509EnhancedKeyUsageExtension([new Oid("1.3.6.1.5.5.7.3.1")], false));
        request.CertificateExtensions.Add(X509AuthorityKeyIdentifierExtension.CreateFromCertificate(root, true, false));
        using var signed = request.Create(root, from, to, RandomNumberGenerator.GetBytes(16));
        var certificate = signed.CopyWithPrivateKey(key);

        var (pem, rootPem) = ($"{certificate.ExportCertificatePem()}\n{key.ExportPkcs8PrivateKeyPem()}\n", root.ExportCertificatePem());
        PrivateFiles.Write(path, pem + GetChecksum(pem, rootPem));
        PrivateFiles.Write(rootsPath, rootPem);
        return (PrepareForTls(certificate), rootPem);
    }

    /// <summary>
    /// Checksum of the certificate and its root, stored as the last line of the certificate file. Proves that both files are
    /// intact and belong together.
    /// </summary>
    private static string GetChecksum(string pem, string rootPem) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(pem + rootPem)));

    /// <summary>Windows doesn't support TLS with a key that was created in memory: import it from PKCS #12 instead.</summary>
    private static X509Certificate2 PrepareForTls(X509Certificate2 certificate) => OperatingSystem.IsWindows()
        ? X509CertificateLoader.LoadPkcs12(certificate.Export(X509ContentType.Pfx), null)
        : certificate;
}

#include "simulator/Installer.h"

#include <openssl/evp.h>

#include <memory>
#include <vector>

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"

namespace simulator {
namespace {

constexpr std::size_t KeySize = 32, SignatureSize = 64;
using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

struct Head {
    std::string packageName, versionName, signer, signature;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("packageName", packageName);
        visit("versionName", versionName);
        visit("signer", signer);
        visit("signature", signature);
    }
    std::string Signed(const std::string& content) const {
        return packageName + "\n" + versionName + "\n" + content;
    }
};

const unsigned char* Bytes(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string ToHex(const std::string& bytes) {
    std::string text;
    for (unsigned char byte : bytes)
        for (int half : {byte >> 4, byte & 15}) text += "0123456789abcdef"[half];
    return text;
}
std::string FromHex(const std::string& text) {
    std::string bytes;
    for (std::size_t i = 0; i + 1 < text.size(); i += 2)
        bytes += static_cast<char>(std::stoi(text.substr(i, 2), nullptr, 16));
    return bytes;
}

Key PrivateKey(const std::string& text) {
    const std::string seed = FromHex(engine::Sha256(text));
    return {EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Bytes(seed), KeySize), EVP_PKEY_free};
}

std::string PublicKey(const Key& key) {
    std::string bytes(KeySize, 0);
    std::size_t size = KeySize;
    EVP_PKEY_get_raw_public_key(key.get(), reinterpret_cast<unsigned char*>(bytes.data()), &size);
    return bytes;
}

bool IsSigned(const Head& head, const std::string& content) {
    const std::string signer = FromHex(head.signer), signature = FromHex(head.signature);
    if (signer.size() != KeySize) return false;
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(signer), KeySize),
                  EVP_PKEY_free);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    const std::string text = head.Signed(content);
    return EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), Bytes(signature), signature.size(), Bytes(text), text.size()) == 1;
}

}  // namespace

std::string Installer::MakePackage(const std::string& packageName, const std::string& versionName,
                                   const std::string& key, const std::string& content) {
    const Key secret = PrivateKey(key);
    Head head{packageName, versionName, ToHex(PublicKey(secret)), ""};
    const std::string text = head.Signed(content);
    std::string signature(SignatureSize, 0);
    std::size_t size = SignatureSize;
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, secret.get());
    EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &size, Bytes(text),
                   text.size());
    head.signature = ToHex(signature);
    return engine::WriteJson(head) + "\n" + content;
}

engine::PackageInfo Installer::Installed() {
    return {engine::Device::AppIdentifier(), engine::Device::VersionName(),
            ToHex(PublicKey(PrivateKey(OwnKey)))};
}

std::optional<engine::PackageInfo> Installer::Read(const std::string& path) {
    try {
        const std::string package = engine::Files::Read(path);
        const std::size_t end = package.find("}\n");
        if (end == std::string::npos) return std::nullopt;
        const auto head = engine::FromJson<Head>(engine::Json::Parse(package.substr(0, end + 1)));
        if (!IsSigned(head, package.substr(end + 2))) return std::nullopt;
        return engine::PackageInfo{head.packageName, head.versionName, head.signer};
    } catch (const std::exception& problem) {
        engine::LogInfo("[Phone] {0} is no package: {1}", path, problem.what());
        return std::nullopt;
    }
}

bool Installer::CanRequestPackageInstalls() {
    return simulator_.OnPhone(
        [](Phone& phone) { return phone.installPermission == Phone::Permission::Granted; });
}

void Installer::InstallApk(const std::string& path) {
    opened = path;
    engine::LogInfo("[Phone] The installer asks whether to install {0}", path);
}

void Installer::OpenUnknownSourcesSettings() {
    simulator_.OnPhone([](Phone& phone) { phone.OpenInstallSettings(); });
}

}  // namespace simulator

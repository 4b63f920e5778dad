/*
 * Carries out HTTP exchanges with libcurl's multi interface on a single thread. Start queues a
 * Transfer and wakes the thread; its loop prepares the transfer, drives it, and at its end either
 * begins it again at a redirect's address or files the outcome for TakeArrived. The incoming
 * transfers and arrived outcomes are shared with the caller's thread and need the guard, while
 * progress and the wish to abort pass through TransferState. The destructor ends the thread before
 * it frees the multi handle.
 */
#include "engine/web/Transfers.h"

#include <algorithm>
#include <chrono>
#include <curl/curl.h>
#include <fstream>
#include <mutex>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <thread>

#include "engine/base/Text.h"
#include "engine/web/WebAddress.h"

namespace tovrik {

namespace {

using SteadyClock = std::chrono::steady_clock;
constexpr int MostRedirects = 10;

Path PartFile(const Path& file) { return Path(file) += ".part"; }

// One exchange, with all its redirects.
class Transfer {
public:
    // The timeout runs from here, so the wait in the queue and the redirects count towards it.
    // Without one the deadline keeps its zero value, which Prepare takes for none. The address is
    // read from the member request, which must therefore be declared before it.
    Transfer(std::uint64_t number, HttpRequest r, std::shared_ptr<TransferState> s)
        : number(number), request(std::move(r)), state(std::move(s)), address(request.url) {
        if (request.timeoutSeconds > 0)
            deadline = SteadyClock::now() + std::chrono::duration_cast<SteadyClock::duration>(
                                                std::chrono::duration<double>(request.timeoutSeconds));
    }
    // A download that was kept has been renamed by now, so this removes a part file left by a
    // failure or an abort.
    ~Transfer() {
        Release();
        if (request.download.empty()) return;
        std::error_code ignored;
        std::filesystem::remove(PartFile(request.download), ignored);
    }
    // libcurl is given the address of this object and of errorText, so neither may change; the
    // lists hold transfers by pointer for that reason.
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    const std::uint64_t number;
    CURL* Handle() const { return easy; }
    bool IsAborted() const { return state->isAborted; }

    // False: it may not be sent; the outcome says why. Names that aren't trusted are looked up anew: they may have led
    // to the login page of a hotel's network.
    bool Prepare(bool trustsNames, HttpOutcome& refusal) {
        if (!IsWebAddress(address)) return Refuse(refusal, "not a web address");
        if (request.carriesCredential && !IsSecureAddress(address))
            return Refuse(refusal, "a credential only travels over https");
        Release();
        body.clear();
        easy = curl_easy_init();
        curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
        curl_easy_setopt(easy, CURLOPT_URL, address.c_str());
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // or a name server that is silent holds up all exchanges
        if (!trustsNames) curl_easy_setopt(easy, CURLOPT_DNS_CACHE_TIMEOUT, 0L);
        curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(easy, CURLOPT_USERAGENT, "tovrik");
        // When a phone changes its network, what it had open falls silent without an end. A connection of HTTP/2 would
        // then be kept for all later exchanges, however many run out of time on it.
        curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, errorText);
        if (IsLoopbackAddress(address)) curl_easy_setopt(easy, CURLOPT_PROXY, "");
        if (deadline != SteadyClock::time_point{}) {
            // A redirect gets what is left, not the full time: of 30 seconds, 18000 ms remain when
            // 12 have passed. At least 1 is passed on, because libcurl takes 0 for no timeout.
            auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - SteadyClock::now()).count();
            curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(std::max<std::int64_t>(1, left)));
        }
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Transfer::Receive);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
        // Silence is measured from here. With the zero value, the first call of StandsStill could
        // find no change in the bytes and take the line for long dead.
        movedAt = SteadyClock::now();
        curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, &Transfer::Progress);
        curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
        AddForm();
        return true;
    }

    // The connection may be kept for a later exchange, which soon gets another one should this have died by then.
    void Leave() const {
        curl_socket_t socket = CURL_SOCKET_BAD;
        if (curl_easy_getinfo(easy, CURLINFO_ACTIVESOCKET, &socket) != CURLE_OK || socket == CURL_SOCKET_BAD) return;
        // The option takes milliseconds, so 5 seconds become 5000. When sent data stays
        // unacknowledged for that long, the kernel closes the connection, which ends the wait on a
        // dead line early.
        const auto patience = static_cast<unsigned>(request.keptPatienceSeconds * 1000);
        setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &patience, sizeof patience);
    }

    // True: a redirect is to be followed, so prepare and run it again. Otherwise the outcome holds.
    bool Finish(CURLcode code, HttpOutcome& outcome) {
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        char* target = nullptr;
        curl_easy_getinfo(easy, CURLINFO_REDIRECT_URL, &target);
        // libcurl isn't asked to follow redirects itself, so one with an address ends as a normal
        // answer and is judged by Follow. The target belongs to the handle; Follow copies it
        // before Prepare releases that.
        if (code == CURLE_OK && target && status >= 300 && status < 400) {
            if (Follow(target, status, outcome)) return true;
            outcome.status = static_cast<int>(status);
            return false;
        }

        outcome.status = static_cast<int>(status);
        char* type = nullptr;
        curl_easy_getinfo(easy, CURLINFO_CONTENT_TYPE, &type);
        if (type) outcome.mediaType = std::string(type).substr(0, std::string_view(type).find_first_of("; "));
        if (code == CURLE_OK) {
            bool isError = status >= 300;  // a redirect without an address leads nowhere
            outcome.kind = isError ? HttpOutcome::Kind::HttpError : HttpOutcome::Kind::Success;
            if (isError) outcome.error = "HTTP " + std::to_string(status);
            outcome.body = std::move(body);
            if (!isError && !request.download.empty() && !KeepDownload()) {
                outcome.kind = HttpOutcome::Kind::BodyFailure;
                outcome.error = "the file could not be written";
            }
            if (outcome.IsSuccess()) state->progress = 1;
            return false;
        }
        // A timeout is a connection failure even after a status has come. Another break after one
        // is a body failure, for instance when Store refuses bytes of an answer with status 200.
        outcome.isTimeout = code == CURLE_OPERATION_TIMEDOUT;
        bool hasAnswer = status > 0 && !outcome.isTimeout;
        outcome.kind = hasAnswer ? HttpOutcome::Kind::BodyFailure : HttpOutcome::Kind::ConnectionFailure;
        outcome.error = !storeError.empty() ? storeError : errorText[0] ? errorText : curl_easy_strerror(code);
        return false;
    }

private:
    static bool Refuse(HttpOutcome& outcome, const char* why) {
        outcome.kind = HttpOutcome::Kind::ConnectionFailure;
        outcome.error = why;
        return false;
    }

    // 307 and 308 have the form sent again. The others drop it, and a page fetched without it answers another question.
    bool Follow(const std::string& target, long status, HttpOutcome& refusal) {
        if (++redirects > MostRedirects) return Refuse(refusal, "too many redirects");
        if (request.form || request.file) {
            if (status != 307 && status != 308) return Refuse(refusal, "a redirect dropped the form");
            if (!HaveSameOrigin(address, target))
                return Refuse(refusal, "a form does not follow a redirect to another origin");
        }
        address = target;
        return true;
    }

    void AddForm() {
        if (!request.form && !request.file) return;
        // When a connection that was kept open breaks before the answer, libcurl sends everything again on another one.
        // The server may have acted by then: what is to happen once gets a connection of its own.
        if (!request.isRepeatable) curl_easy_setopt(easy, CURLOPT_FRESH_CONNECT, 1L);
        // A name with nothing after the colon takes away the header that libcurl would add by
        // itself.
        headers = curl_slist_append(nullptr, "Expect:");  // servers that don't know it cost a second
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
        if (!request.file) {
            std::string encoded;
            for (auto& [name, value] : *request.form) {
                if (!encoded.empty()) encoded += '&';
                encoded += EscapeForm(name) + '=' + EscapeForm(value);
            }
            // The size has to be set before the copy is made, as libcurl then copies that many
            // bytes. The copy is needed because encoded ends with this block.
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(encoded.size()));
            curl_easy_setopt(easy, CURLOPT_COPYPOSTFIELDS, encoded.c_str());
            return;
        }
        mime = curl_mime_init(easy);
        if (request.form) {
            for (auto& [name, value] : *request.form) {
                curl_mimepart* part = curl_mime_addpart(mime);
                curl_mime_name(part, name.c_str());
                curl_mime_data(part, value.data(), value.size());
            }
        }
        const HttpFile& file = *request.file;
        curl_mimepart* part = curl_mime_addpart(mime);
        curl_mime_name(part, file.field.c_str());
        curl_mime_filename(part, file.fileName.c_str());
        if (!file.mediaType.empty()) curl_mime_type(part, file.mediaType.c_str());
        curl_mime_data(part, reinterpret_cast<const char*>(file.bytes.data()), file.bytes.size());
        curl_easy_setopt(easy, CURLOPT_MIMEPOST, mime);
    }

    static std::size_t Receive(char* bytes, std::size_t one, std::size_t count, void* self) {
        return static_cast<Transfer*>(self)->Store(bytes, one * count) ? one * count : CURL_WRITEFUNC_ERROR;
    }

    bool Store(const char* bytes, std::size_t count) {
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        if (request.download.empty() || status >= 300) {  // the text of an error is for the outcome
            // Tested before the append, so body doesn't grow past maxBytes: with 100 allowed and
            // 90 held, a chunk of 10 still goes in and one of 11 ends the transfer.
            if (body.size() + count > request.maxBytes) return Fail("the answer is too large");
            body.append(bytes, count);
            return true;
        }
        // Looks at the first bytes alone, before the part file is opened; stored is above 0 from
        // then on.
        if (stored == 0 && IsWebPage({bytes, count})) return Fail("a web page came in place of the file");
        if (!file.is_open() && !OpenFile()) return Fail("the file could not be written");
        stored += count;
        if (stored > request.maxDownloadBytes) return Fail("the answer is too large");
        return file.write(bytes, static_cast<std::streamsize>(count)) || Fail("the file could not be written");
    }
    // Networks that want a login first answer so to everything, as if all were well.
    bool IsWebPage(std::string_view start) const {
        const char* type = nullptr;
        curl_easy_getinfo(easy, CURLINFO_CONTENT_TYPE, &type);
        return type && std::string_view(type).starts_with("text/html") && Trim(start).starts_with('<');
    }
    bool Fail(const char* why) {
        storeError = why;
        return false;
    }

    bool OpenFile() {
        std::error_code ignored;
        std::filesystem::create_directories(request.download.parent_path(), ignored);
        file.open(PartFile(request.download), std::ios::binary | std::ios::trunc);
        return file.is_open();
    }
    bool KeepDownload() {
        if (!file.is_open() && !OpenFile()) return false;  // an empty answer is an empty file
        // Closing writes out what is still buffered, so a full disk may show here, and fail is
        // asked only afterwards. The rename then puts the complete file in place in one step;
        // until then an older one of that name stays.
        file.close();
        std::error_code error;
        if (file.fail()) return false;
        std::filesystem::rename(PartFile(request.download), request.download, error);
        return !error;
    }

    // Whoever waits for much may have minutes for it, but not on a line that has fallen silent.
    bool StandsStill(curl_off_t bytes) {
        const auto now = SteadyClock::now();
        // Bytes both ways count as life, so a long upload isn't taken for silence. With a limit of
        // 20 seconds and the last change at 3, the transfer is given up soon after 23.
        if (std::exchange(moved, bytes) != bytes) movedAt = now;
        const bool isDead = now - movedAt > std::chrono::duration<double>(request.silenceSeconds);
        if (!isDead || (request.download.empty() && request.timeoutSeconds > 0)) return false;
        storeError = "nothing came any more";
        return true;
    }

    // libcurl calls this about once a second even when nothing moves, which is what lets silence
    // and an abort be noticed; a return other than 0 ends the transfer.
    static int Progress(void* self, curl_off_t toReceive, curl_off_t received, curl_off_t toSend, curl_off_t sent) {
        auto& transfer = *static_cast<Transfer*>(self);
        if (transfer.StandsStill(received + sent)) return 1;
        auto& state = *transfer.state;
        double all = static_cast<double>(toReceive + toSend);
        if (all > 0) {
            float part = std::min(1.0f, static_cast<float>(static_cast<double>(received + sent) / all));
            // A redirect counts from 0 again, so the highest part is kept: after 0.6, a 0.2
            // changes nothing.
            state.progress = std::max(state.progress.load(), part);
        }
        return state.isAborted ? 1 : 0;
    }

    // The handle goes first, as it still refers to the form and the headers. It must have left the
    // multi handle before, which Complete, EndAborted and the end of Run see to. The pointers are
    // cleared because Prepare and the destructor both come through here.
    void Release() {
        if (easy) curl_easy_cleanup(easy);
        if (mime) curl_mime_free(mime);
        if (headers) curl_slist_free_all(headers);
        easy = nullptr;
        mime = nullptr;
        headers = nullptr;
    }

    HttpRequest request;
    std::shared_ptr<TransferState> state;
    std::string address;  // of the present redirect
    SteadyClock::time_point deadline{};
    int redirects = 0;
    CURL* easy = nullptr;
    curl_mime* mime = nullptr;
    curl_slist* headers = nullptr;
    char errorText[CURL_ERROR_SIZE] = "";
    std::string body, storeError;
    std::ofstream file;
    std::uint64_t stored = 0;
    curl_off_t moved = 0;  // bytes, both ways
    SteadyClock::time_point movedAt{};
};

}  // namespace

struct Transfers::Impl {
    std::mutex guard;  // of the next three
    std::vector<std::unique_ptr<Transfer>> incoming;
    std::vector<ArrivedOutcome> arrived;
    bool isEnding = false;

    CURLM* multi = nullptr;
    std::vector<std::unique_ptr<Transfer>> running;  // this and the next are the thread's own
    bool hasReached = true;                          // the last exchange its server
    std::thread thread;

    void Run() {
        while (true) {
            std::vector<std::unique_ptr<Transfer>> fresh;
            {
                std::lock_guard lock(guard);
                if (isEnding) break;
                fresh.swap(incoming);
            }
            for (auto& transfer : fresh) {
                // In the list before Begin, because a refusal goes to Arrive, which looks for it
                // there.
                running.push_back(std::move(transfer));
                Begin(*running.back());
            }
            // Done before libcurl runs, so a transfer aborted while it was still queued sends
            // nothing.
            EndAborted();
            int left = 0;
            curl_multi_perform(multi, &left);
            while (CURLMsg* message = curl_multi_info_read(multi, &left))
                if (message->msg == CURLMSG_DONE) Complete(message->easy_handle, message->data.result);
            // Sleeps until a socket is ready, a wake comes or a second has passed, whichever is
            // first. A wake sent before this call isn't lost: the poll then returns at once.
            curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
        // These get no outcome here; Http::JoinAll fills in "aborted" for them. The handles have
        // to leave before clear frees them.
        for (auto& transfer : running) curl_multi_remove_handle(multi, transfer->Handle());
        running.clear();
    }

    void Begin(Transfer& transfer) {
        HttpOutcome refusal;
        if (transfer.Prepare(hasReached, refusal))
            curl_multi_add_handle(multi, transfer.Handle());
        else
            Arrive(transfer, std::move(refusal));
    }

    void Complete(CURL* easy, CURLcode code) {
        Transfer* transfer = nullptr;
        curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
        hasReached = code == CURLE_OK;
        if (hasReached) transfer->Leave();
        curl_multi_remove_handle(multi, easy);
        HttpOutcome outcome;
        if (transfer->Finish(code, outcome))
            Begin(*transfer);
        else
            Arrive(*transfer, std::move(outcome));
    }

    void EndAborted() {
        // Goes backwards because Arrive erases the entry at i: those that move up into its place
        // have been looked at already.
        for (std::size_t i = running.size(); i-- > 0;) {
            if (!running[i]->IsAborted()) continue;
            curl_multi_remove_handle(multi, running[i]->Handle());
            HttpOutcome outcome;
            outcome.error = "aborted";
            Arrive(*running[i], std::move(outcome));
        }
    }

    void Arrive(Transfer& transfer, HttpOutcome outcome) {
        std::uint64_t number = transfer.number;
        std::erase_if(running,
                      [&](auto& t) { return t.get() == &transfer; });  // its file is removed before anyone knows
        std::lock_guard lock(guard);
        arrived.push_back({number, std::move(outcome)});
    }
};

Transfers::Transfers() : impl(std::make_unique<Impl>()) {
    // Once in a process, however often JoinAll ends the thread and Send starts a new one.
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)ready;
    impl->multi = curl_multi_init();
    // Comes last, because Run uses the multi handle at once.
    impl->thread = std::thread([this] { impl->Run(); });
}

Transfers::~Transfers() {
    {
        // Set before the wake: otherwise the thread could wake, find it false and sleep on for up
        // to a second.
        std::lock_guard lock(impl->guard);
        impl->isEnding = true;
    }
    Wake();
    impl->thread.join();
    curl_multi_cleanup(impl->multi);
}

void Transfers::Start(std::uint64_t number, HttpRequest request, std::shared_ptr<TransferState> state) {
    auto transfer = std::make_unique<Transfer>(number, std::move(request), std::move(state));
    {
        std::lock_guard lock(impl->guard);
        impl->incoming.push_back(std::move(transfer));
    }
    Wake();
}

// Of libcurl's multi calls this is the one made for use from another thread while the loop runs.
void Transfers::Wake() { curl_multi_wakeup(impl->multi); }

std::vector<ArrivedOutcome> Transfers::TakeArrived() {
    std::lock_guard lock(impl->guard);
    return std::exchange(impl->arrived, {});
}

}  // namespace tovrik

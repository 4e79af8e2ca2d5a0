package com.zentrova.host

import android.os.SystemClock
import com.facebook.react.modules.network.OkHttpClientProvider
import java.io.IOException
import java.net.Inet6Address
import java.net.InetAddress
import java.net.SocketTimeoutException
import java.util.concurrent.TimeUnit
import java.util.concurrent.atomic.AtomicLong
import okhttp3.ConnectionPool
import okhttp3.Dns
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Protocol
import okhttp3.Request
import okhttp3.RequestBody
import okhttp3.Response
import okio.BufferedSink

/** After this a resting connection may have died unnoticed. */
private const val LONGEST_REST_MS = 30_000

/** Five images that have stopped on their way would hold up all others of their host for good. */
private const val LONGEST_SILENCE_S = 30

/** What Expo's `fetch` and React Native's images send their requests with. */
internal fun createHttpClient(): OkHttpClient {
  val connections = ConnectionPool()
  val lastUse = AtomicLong()
  return OkHttpClientProvider.createClientBuilder()
    .connectionPool(connections)
    // With HTTP/2 a connection that has died in use takes further requests. Here the one that is given up closes it.
    .protocols(listOf(Protocol.HTTP_1_1))
    // Many a home has an IPv6 that never answers, and OkHttp would try it first for each new connection.
    .dns(IPv4First)
    // Without a limit it would never come to the next address.
    .connectTimeout(10, TimeUnit.SECONDS)
    .addInterceptor { chain ->
      val request = chain.request()
      val isRead = request.method == "GET" || request.method == "HEAD"
      // This clock counts the phone's sleep too, as the pool's own doesn't.
      val now = SystemClock.elapsedRealtime()
      val isRested = now - lastUse.getAndSet(now) > LONGEST_REST_MS
      // The server may just have closed a resting connection, and a write's only try would fail.
      if (isRested || !isRead) connections.evictAll()
      if (isRead) chain.withReadTimeout(LONGEST_SILENCE_S, TimeUnit.SECONDS).proceedPatiently(request)
      else chain.proceedPatiently(request.newBuilder().method(request.method, SentOnce(request.body)).build())
    }
    .build()
}

/**
 * In a lift or a tunnel the connection comes back after a while, or the phone leaves the Wi-Fi for another network.
 * Without another try, a write that never left would count as lost, and an image stay empty.
 */
private fun Interceptor.Chain.proceedPatiently(request: Request): Response {
  val start = SystemClock.elapsedRealtime()
  while (true) {
    val attempt = SystemClock.elapsedRealtime()
    try {
      return proceed(request)
    } catch (failure: IOException) {
      val now = SystemClock.elapsedRealtime()
      val write = request.body as? SentOnce
      val isWorthAnother = if (write == null) failure is SocketTimeoutException else !write.hasLeft
      // What fails at once, as without any network, would only do so again. And a server that is merely slow isn't
      // asked again: that has taken as long.
      if (!isWorthAnother || now - attempt < 1000 || now - start >= LONGEST_SILENCE_S * 1000) throw failure
    }
  }
}

private object IPv4First : Dns {
  override fun lookup(hostname: String): List<InetAddress> =
    Dns.SYSTEM.lookup(hostname).sortedBy { it is Inet6Address }
}

/**
 * When a connection breaks, OkHttp sends the request again by itself, though the server may have carried it out. A post
 * would stand there twice, and a like be taken back.
 */
private class SentOnce(private val body: RequestBody?) : RequestBody() {
  /** Until then at most a part of the headers has. */
  var hasLeft = false
    private set

  override fun isOneShot() = true
  override fun contentType() = body?.contentType()
  override fun contentLength() = body?.contentLength() ?: 0
  override fun writeTo(sink: BufferedSink) {
    hasLeft = true
    body?.writeTo(sink)
  }
}

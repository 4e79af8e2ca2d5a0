package com.zentrova.host

import android.os.SystemClock
import com.facebook.react.modules.network.OkHttpClientProvider
import java.net.Inet6Address
import java.net.InetAddress
import java.util.concurrent.TimeUnit
import java.util.concurrent.atomic.AtomicLong
import okhttp3.ConnectionPool
import okhttp3.Dns
import okhttp3.OkHttpClient
import okhttp3.Protocol
import okhttp3.RequestBody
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
      if (isRead) chain.withReadTimeout(LONGEST_SILENCE_S, TimeUnit.SECONDS).proceed(request)
      else chain.proceed(request.newBuilder().method(request.method, SentOnce(request.body)).build())
    }
    .build()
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
  override fun isOneShot() = true
  override fun contentType() = body?.contentType()
  override fun contentLength() = body?.contentLength() ?: 0
  override fun writeTo(sink: BufferedSink) {
    body?.writeTo(sink)
  }
}

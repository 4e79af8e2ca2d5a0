package com.zentrova.host

import com.facebook.react.modules.network.OkHttpClientProvider
import java.net.Inet6Address
import java.net.InetAddress
import java.util.concurrent.TimeUnit
import okhttp3.ConnectionPool
import okhttp3.Dns
import okhttp3.OkHttpClient
import okhttp3.Protocol
import okhttp3.RequestBody
import okio.BufferedSink

/** What Expo's `fetch` and React Native's images send their requests with. */
internal fun createHttpClient(): OkHttpClient {
  // A resting connection can die unnoticed, above all while the phone sleeps. So none rests for long.
  val connections = ConnectionPool(5, 3, TimeUnit.SECONDS)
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
      if (request.method == "GET" || request.method == "HEAD") chain.proceed(request)
      else {
        // The server may just have closed a resting one, and the only try would fail.
        connections.evictAll()
        chain.proceed(request.newBuilder().method(request.method, SentOnce(request.body)).build())
      }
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

package com.zentrova.host

import android.app.Activity
import android.app.Application
import android.content.Context
import android.content.Intent
import com.facebook.react.modules.network.OkHttpClientProvider
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import expo.modules.core.interfaces.ReactActivityLifecycleListener

/** Expo's build finds this by the name of the file and the import of `Package`. */
class HostPackage : Package {
  /** Runs before any window is made, and so before React Native makes a client. */
  override fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    listOf(object : ApplicationLifecycleListener {
      override fun onCreate(application: Application) {
        OkHttpClientProvider.setOkHttpClientFactory { createHttpClient() }
        application.registerActivityLifecycleCallbacks(OldLinks)
      }
    })

  override fun createReactActivityLifecycleListeners(activityContext: Context): List<ReactActivityLifecycleListener> =
    listOf(object : ReactActivityLifecycleListener {
      /** A link to an app that Android has ended arrives before React Native listens. It asks the window later. */
      override fun onNewIntent(intent: Intent): Boolean {
        (activityContext as Activity).intent = intent
        return false
      }
    })
}

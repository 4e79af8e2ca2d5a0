package com.zentrova.host

import android.app.Activity
import android.app.Application
import android.content.Intent
import android.os.Bundle
import com.facebook.react.ReactActivity

/**
 * When Android brings back a window that it has closed, or one from the list of recent apps, it hands over again what
 * first started it. A link in there was opened long ago. Android 9 and older don't ask here.
 */
internal object OldLinks : Application.ActivityLifecycleCallbacks {
  override fun onActivityPreCreated(activity: Activity, savedInstanceState: Bundle?) {
    if (activity !is ReactActivity) return
    val isFromRecents = activity.intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    if (savedInstanceState != null || isFromRecents) activity.intent = Intent(Intent.ACTION_MAIN)
  }

  override fun onActivityCreated(activity: Activity, savedInstanceState: Bundle?) = Unit
  override fun onActivityStarted(activity: Activity) = Unit
  override fun onActivityResumed(activity: Activity) = Unit
  override fun onActivityPaused(activity: Activity) = Unit
  override fun onActivityStopped(activity: Activity) = Unit
  override fun onActivitySaveInstanceState(activity: Activity, outState: Bundle) = Unit
  override fun onActivityDestroyed(activity: Activity) = Unit
}

import { PRODUCTION_WEB_ORIGIN } from '../core/settings';

/** Under any other address than its own the app reaches no platform, and would only say that the network is down. */
export function warnOfOtherBrowser(): void {
  if (location.origin === PRODUCTION_WEB_ORIGIN) return;
  const note = document.createElement('p');
  note.role = 'alert';
  note.lang = 'en';
  note.textContent =
    "This browser can't sign in: it doesn't lead the app's addresses to the sandbox. " +
    "Use the window that 'npm start' opens, or the command that it prints where it can't open one.";
  note.style.cssText =
    'position:fixed;inset:0 0 auto;margin:0;padding:12px 16px;background:#ffe6aa;color:#172127;font:14px/1.5 sans-serif';
  document.body.append(note);
}

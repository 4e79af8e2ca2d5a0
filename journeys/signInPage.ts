// Added to the running app's page, whose stored data it shares.
import { saveAccessToken } from '../src/core/session/sessionStorage';

declare global {
  interface Window {
    saveAccessToken: typeof saveAccessToken;
  }
}

window.saveAccessToken = saveAccessToken;

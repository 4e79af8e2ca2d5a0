/** The page posts objects to `webkit.messageHandlers` under this name. */
export const VERIFICATION_HANDLER = 'ztvSecurityVerification';

/** The server's own verification page. Give the view a new `key` for a new page. */
export interface IOSVerificationViewProps {
  verificationURL: string;
  /** Runs in the page once it has loaded. */
  injectedScript: string;
  /** `data` is the posted object as JSON, `url` the page's address at that moment. */
  onMessage: (message: { data: string; url: string }) => void;
  onFailure: () => void;
  takesTouches: boolean;
  label: string;
}

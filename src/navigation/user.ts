/** The signed-in user, as the server tells it at sign-in and on every check of the session. */
export interface User {
  id: string;
  nickname: string;
  bio?: string | null;
  /** An https address, or a path on the platform's own site. */
  avatarUrl?: string | null;
  /** The pass code, with which the user can also sign in. */
  publicId: string;
  phoneMasked: string;
  phoneVerified: boolean;
  passwordConfigured: boolean;
  profileRevision?: string | null;
}

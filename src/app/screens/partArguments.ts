import type { User } from '../../navigation/user';

/** What components of the table are given that no route names. */
export interface PartArguments {
  AuthScreen: {
    initialMessage: string;
    onAuthenticated: (signedIn: { accessToken: string; user: User }) => void;
  };
}

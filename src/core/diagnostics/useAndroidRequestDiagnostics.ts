/** The app's root calls this to have its requests recorded. This build records nothing. */
export function useAndroidRequestDiagnostics(_accountId: string | undefined, _token: string | null): void {}

/** The root's place for the request recorder. This build records nothing. */
export function useAndroidRequestDiagnostics(_accountId: string | undefined, _token: string | null): void {}

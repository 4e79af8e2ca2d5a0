import type { UploadLease } from './transferCourseFile';

/** Whether a transfer would take the member's session along to the storage. */
export function leaseCarriesAccount({ url, headers }: UploadLease, token: string): boolean {
  const isBearer = (name: string, value: string) => /^authorization$/i.test(name) && /^bearer\s/i.test(value);
  return (
    url.includes(token) ||
    Object.entries(headers).some(([name, value]) => value.includes(token) || isBearer(name, value))
  );
}

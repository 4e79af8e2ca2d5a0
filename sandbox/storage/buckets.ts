import { OBJECT_STORAGE_DOMAIN } from '../../src/core/settings';

function bucket(name: string, region: string) {
  const host = `oss-${region}.${OBJECT_STORAGE_DOMAIN}`;
  return { name, endpoint: `https://${host}`, origin: `https://${name}.${host}` };
}

/** Takes uploads at addresses that the platform has signed, and serves every object. */
export const FILES = bucket('zentrova-files', 'cn-hangzhou');

/** Takes uploads that the phone signs itself, with the video service's short-lived credentials. */
export const VIDEOS = bucket('zentrova-videos', 'cn-shanghai');

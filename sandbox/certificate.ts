import { createHash, X509Certificate } from 'node:crypto';

import { generate } from 'selfsigned';

import { areaRoutes } from './areas';

export interface Certificate {
  cert: string;
  private: string;
  /** What the phone's browser trusts it by: Base64 of the SHA-256 of its public key. */
  keyHash: string;
}

/** One certificate for all the product's hosts, made anew at each start and never stored. */
export async function createCertificate(): Promise<Certificate> {
  const names = productHosts();
  const made = await generate([{ name: 'commonName', value: names[0]! }], {
    keyType: 'ec',
    curve: 'P-256',
    extensions: [
      {
        name: 'subjectAltName',
        altNames: [...names, 'localhost'].map((value) => ({ type: 2 as const, value })),
      },
    ],
  });
  const publicKey = new X509Certificate(made.cert).publicKey.export({ type: 'spki', format: 'der' });
  const keyHash = createHash('sha256').update(publicKey).digest('base64');
  return { cert: made.cert, private: made.private, keyHash };
}

export function productHosts(): string[] {
  return [...new Set(areaRoutes.map(({ base }) => new URL(base).hostname))];
}

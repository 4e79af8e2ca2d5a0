// Takes the digests of the legal documents, after every change of their texts:
//   npx tsx scripts/buildLegal.ts
// The server must hold the same ones. A test fails when they no longer fit the texts.
import { createHash } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

import { LEGAL_BUNDLE, LEGAL_DOCUMENTS } from '../src/auth/legal/legalBundle';
import { createCanonicalLegalBundleText } from '../src/auth/legal/legalText';

const file = fileURLToPath(new URL('../src/auth/legal/legalDigests.generated.ts', import.meta.url));

export function legalDigests() {
  const documents = LEGAL_DOCUMENTS.map(({ code, version, plainText }) => ({
    code,
    version,
    sha256: sha256(plainText),
  }));
  return {
    documents: Object.fromEntries(documents.map((document) => [document.code, document.sha256])),
    bundle: sha256(createCanonicalLegalBundleText(LEGAL_BUNDLE, documents)),
  };
}

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

function generated({ documents, bundle }: ReturnType<typeof legalDigests>): string {
  return `// Made by scripts/buildLegal.ts; don't edit.
export const LEGAL_DOCUMENT_SHA256: Record<string, string> = ${JSON.stringify(documents, null, 2)};
export const LEGAL_BUNDLE_SHA256 = ${JSON.stringify(bundle)};
export const LEGAL_TERMS_SHA256 = ${JSON.stringify(documents.terms)};
export const LEGAL_PRIVACY_SHA256 = ${JSON.stringify(documents.privacy)};
`;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) void writeFile(file, generated(legalDigests()));

import { API_URL } from '../../../../core/api';
import { keySlug } from '../../../../core/journal/keySpellings';
import { is } from '../../../../core/shape';
import { deviceRecord } from '../../../finance/deviceRecord';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { demand, supportsIdentitySceneSubject } from './sectionRules';

export interface SectionStore<Draft> {
  read: () => Promise<Draft | null>;
  write: (draft: Draft) => Promise<void>;
  clear: () => Promise<void>;
}

/** Whose record it is: the context, the merchant profile's id and its subject type. */
export type Subject = [context: MerchantContext, profileId: string, subjectType: string];

interface StoreKind<Draft> {
  check: (value: unknown) => Draft;
  maxLength: number;
  tooLargeToWrite: () => Error;
  /** Without it, a stored text of any length is read. */
  tooLargeToRead?: () => Error;
  /** Throws for a stored record that mustn't give way to `next`, which is null for a clearing. */
  protect?: (stored: Draft | null, next: Draft | null) => void;
}

/** A stored record that can't be read is never overwritten or deleted. */
export function sectionStore<Draft>(
  prefix: string,
  { accountId }: MerchantContext,
  { check, maxLength, tooLargeToWrite, tooLargeToRead, protect }: StoreKind<Draft>,
): SectionStore<Draft> {
  const record = deviceRecord(prefix, accountId, check, {
    parse(text) {
      if (tooLargeToRead && text.length > maxLength) throw tooLargeToRead();
      return JSON.parse(text);
    },
  });
  return {
    read: record.read,
    write: (draft) =>
      record.change((stored) => {
        const next = check(draft);
        protect?.(stored, next);
        if (JSON.stringify(next).length > maxLength) throw tooLargeToWrite();
        return next;
      }),
    clear: () => record.clear((stored) => protect?.(stored, null)),
  };
}

export const subjectShape = (subjectType: string) =>
  is.equal(subjectType).where(supportsIdentitySceneSubject);

export const isKnownSubject = (...[{ accountId, communityId }, profileId, subjectType]: Subject) =>
  accountId && communityId && profileId && supportsIdentitySceneSubject(subjectType);

/** The end of the storage key for the beneficial owners, and for the supporting materials. */
export function subjectSlug(...subject: Subject): string {
  demand(isKnownSubject(...subject), '请先核对原主体及账号');
  const [{ communityId }, ...profile] = subject;
  return keySlug(JSON.stringify([API_URL, communityId, ...profile]));
}

/** A field whose check comes later, with a sentence of its own. */
export const checkedLater = is.optional(is.unknown);

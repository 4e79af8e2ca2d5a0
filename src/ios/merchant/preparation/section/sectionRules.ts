import { isKeyOf } from '../../../../core/json';
import { serverNow } from '../../../../core/serverClock';
import { merchantSubjectNames } from '../../onboarding/merchantForm';

/** A broken rule of a section. Its panel shows the message as it is. */
export class IdentitySceneValidationError extends Error {}

export const broken = (sentence: string) => () => new IdentitySceneValidationError(sentence);

export function demand(rule: unknown, sentence: string): asserts rule {
  if (!rule) throw new IdentitySceneValidationError(sentence);
}

export const supportsIdentitySceneSubject = (value: unknown): boolean => isKeyOf(merchantSubjectNames, value);

/** Until eight in the morning, this is yesterday in Beijing. */
export const todayInUtc = (): string => new Date(serverNow()).toISOString().slice(0, 10);

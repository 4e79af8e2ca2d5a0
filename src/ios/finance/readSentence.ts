import { userFacingError } from '../../core/messages/userFacing';

/** The pages about money word every failure like that of a read; their fallback says what not to repeat. */
export const readSentence = (fallback: string) => (error: unknown) =>
  userFacingError(error, fallback, { operation: 'read' });

import { userFacingError } from '../core/messages/userFacing';

export const readFailure = (label: string) => (error: unknown) =>
  userFacingError(error, label, { operation: 'read' });

export const writeFailure = (label?: string) => (error: unknown) =>
  userFacingError(error, label, { operation: 'write' });

// The app's start reads these two and loads nothing else of the module, so this file imports nothing.

export const RECOVERY_MODULE = 'ZtvRegistrationRecovery';

/** The storage key of the account deletions. On most phones nothing is ever stored there. */
export const DELETIONS_KEY = 'registration-recovery.v1.deletions';

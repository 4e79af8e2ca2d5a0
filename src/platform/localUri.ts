/** Whether the address names a file on the phone. */
export const isLocalUri = (uri: string): boolean => /^(file|content):/i.test(uri);

const UNSAFE_IN_SCRIPT = /[<>&\u2028\u2029]/g;

/** JSON that can't end the script element it stands in. */
export function scriptJson(value: object): string {
  return JSON.stringify(value).replace(
    UNSAFE_IN_SCRIPT,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}

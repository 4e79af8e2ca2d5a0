// Globals that the phone's runtime has and React Native's types leave out. The browser's come with "DOM".
declare class TextEncoder {
  encode(text?: string): Uint8Array;
}
declare class TextDecoder {
  constructor(label?: string, options?: { fatal?: boolean; ignoreBOM?: boolean });
  decode(bytes?: Uint8Array | ArrayBuffer, options?: { stream?: boolean }): string;
}
declare const performance: { now(): number };
declare function queueMicrotask(callback: () => void): void;
declare function btoa(binary: string): string;
declare function atob(base64: string): string;

// The phone's engine has all of ES2022 and only parts of what came later: no `toSorted`, for one.
interface ReadonlyArray<T> {
  findLast<S extends T>(matches: (item: T, index: number) => item is S): S | undefined;
  findLast(matches: (item: T, index: number) => unknown): T | undefined;
  findLastIndex(matches: (item: T, index: number) => unknown): number;
  toReversed(): T[];
}
interface Array<T> extends Pick<ReadonlyArray<T>, 'findLast' | 'findLastIndex' | 'toReversed'> {}

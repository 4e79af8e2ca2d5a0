declare module '*.html' {
  /** An asset: its number on the phone, its address in a browser. */
  const source: number | string;
  export default source;
}

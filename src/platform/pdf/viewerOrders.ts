/** The next piece of the document in Base64, or a question: for the page with this index, or else for their number. */
export type ViewerOrder = { piece: string } | { question: number; index?: number };

/** The page answers this question unasked, when it has loaded. */
export const READY = 0;

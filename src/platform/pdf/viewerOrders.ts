/** The next piece of the document in Base64, or a question. With an index it asks for that page, else for the count. */
export type ViewerOrder = { piece: string } | { question: number; index?: number };

/** The page answers this question unasked, when it has loaded. */
export const READY = 0;

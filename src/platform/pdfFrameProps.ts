/** A PDF from the network, shown in place. It fills its parent, runs no script and keeps nothing. */
export interface PdfFrameProps {
  url: string;
  /** What a screen reader calls the document. */
  title: string;
  /** It's asked before every load, the first one too. */
  allowNavigation: (url: string) => boolean;
  onError: () => void;
}

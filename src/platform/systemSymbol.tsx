import type { SystemSymbolProps } from './systemSymbolProps';

/** Android has none of these symbols, and the package's substitute font would add a megabyte to its app. */
export const SystemSymbol = ({ fallback }: SystemSymbolProps) => fallback;

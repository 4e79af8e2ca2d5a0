import type { SystemSymbolProps } from './systemSymbolProps';

export const SystemSymbol = ({ fallback }: SystemSymbolProps) => fallback;

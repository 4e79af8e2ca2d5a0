import { SymbolView } from 'expo-symbols';

import type { SystemSymbolProps } from './systemSymbolProps';

export function SystemSymbol({ color, ...symbol }: SystemSymbolProps) {
  return <SymbolView {...symbol} tintColor={color} weight="regular" type="monochrome" />;
}

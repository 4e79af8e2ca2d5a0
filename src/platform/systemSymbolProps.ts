import type { SFSymbol } from 'expo-symbols';
import type { ReactNode } from 'react';

export interface SystemSymbolProps {
  name: SFSymbol;
  size: number;
  color: string;
  /** Drawn where the platform has no such symbol. */
  fallback: ReactNode;
}

export { SystemSymbol } from './systemSymbol.tsx';

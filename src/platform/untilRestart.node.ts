import { onNewPhone } from './newPhone.node';

export function untilRestart<Memory extends { clear(): void }>(memory: Memory): Memory {
  onNewPhone(() => memory.clear());
  return memory;
}

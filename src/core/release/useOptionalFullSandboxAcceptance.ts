/** Plays a paid action through on the phone alone, for acceptance tests. Both answer a sentence. */
export interface FullSandboxAcceptance {
  recordPurchase(purchase: { title: string; subjectType: string; paidDiamondCost: number }): string;
  simulateAction(label: string): string;
}

/** No build provides an acceptance sandbox. */
export const useOptionalFullSandboxAcceptance = (): FullSandboxAcceptance | null => null;

/** A screen in acceptance mode that has no sandbox refuses, so that the real action is never sent in its place. */
export function requireSandboxAcceptance(acceptance: FullSandboxAcceptance | null): FullSandboxAcceptance {
  if (!acceptance) throw new Error('全功能验收沙箱未安全启用');
  return acceptance;
}

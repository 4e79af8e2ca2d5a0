import { emitNativeEvent, installNativeModule } from './nativeModules.web';
import { sandboxCalls } from './sandboxCalls.web';

export interface WechatStandIn {
  /** Where the sandbox keeps its cashier, which stands for WeChat. */
  cashier: string;
  /** Sends the app to the background and back. */
  setForeground: (inFront: boolean) => void;
  /** Shows the cashier until the returned function is called, or until the member closes it. */
  show?: (onClosed: () => void) => () => void;
}

/** Gives the browser phone a WeChat: the module `ZtvWechatAppPay`, with all decisions made at the cashier. */
export function installWechatAppPay({ cashier, setForeground, show }: WechatStandIn): void {
  const { send, ask } = sandboxCalls(cashier, 'cashier');

  /** The member is in WeChat until it answers or they close its window, which is the only way back without an answer. */
  function visit<Answer>(path: string, otherwise: { closed: Answer; broken: Answer }): Promise<Answer> {
    setForeground(false);
    return new Promise((resolve) => {
      const hide = show?.(() => {
        const leave = () => resolve(otherwise.closed);
        send(path, { decision: 'cancel' }).then(leave, leave);
      });
      void ask<Answer>(path)
        .catch(() => otherwise.broken)
        .then(resolve)
        .finally(hide);
    });
  }

  const awaitedShares = new Set<string>();

  installNativeModule('ZtvWechatAppPay', {
    inspect: () => ask('/phone'),

    async open(payRequest: object) {
      const { id } = await ask<{ id: string }>('/openings', payRequest);
      const { result, appFirst } = await visit(`/openings/${id}`, {
        closed: { result: 'cancelled', appFirst: false },
        broken: { result: 'refused', appFirst: false },
      });
      if (appFirst) setForeground(true);
      else setTimeout(() => setForeground(true));
      if (result === 'refused') throw new Error('WeChat refused the payment request.');
      emitNativeEvent('ztvWechatReturn', result === 'cancelled' ? -2 : 0);
      return result;
    },

    inspectSharing: () => ask('/phone/sharing'),

    async shareWebpage({ transaction, ...card }: { transaction: string; scene: string }) {
      awaitedShares.add(transaction);
      const { id } = await ask<{ id: string }>('/shares', card);
      void visit(`/shares/${id}`, { closed: { code: -2 }, broken: { code: -1 } }).then(({ code }) => {
        setForeground(true);
        if (!awaitedShares.delete(transaction)) return;
        emitNativeEvent('ztvWechatShareReturn', { transaction, scene: card.scene, code });
      });
      return { accepted: true, transaction };
    },

    clearShare: async (transaction: string) => awaitedShares.delete(transaction),
  });
}

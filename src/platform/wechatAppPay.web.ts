import { http } from './http';
import { emitNativeEvent, installNativeModule } from './nativeModules.web';

export interface WechatStandIn {
  /** Where the sandbox keeps its cashier, which stands for WeChat. */
  cashier: string;
  /** Sends the app to the background and back. */
  setForeground: (inFront: boolean) => void;
  /** Shows the cashier to the member. */
  show?: () => void;
}

/** Gives the browser phone a WeChat: the module `ZtvWechatAppPay`, with all decisions made at the cashier. */
export function installWechatAppPay({ cashier, setForeground, show }: WechatStandIn): void {
  async function ask<Answer>(path: string, body?: object): Promise<Answer> {
    const headers = { 'Content-Type': 'application/json' };
    const sent = body && { method: 'POST', headers, body: JSON.stringify(body) };
    const response = await http.fetch(cashier + path, sent);
    if (!response.ok) throw new Error(`The cashier refused: ${await response.text()}`);
    return (await response.json()) as Answer;
  }

  installNativeModule('ZtvWechatAppPay', {
    inspect: () => ask('/phone'),

    async open(payRequest: object) {
      const { id } = await ask<{ id: string }>('/openings', payRequest);
      setForeground(false);
      show?.();
      const broken = { result: 'refused', appFirst: false };
      const { result, appFirst } = await ask<typeof broken>(`/openings/${id}`).catch(() => broken);
      if (appFirst) setForeground(true);
      else setTimeout(() => setForeground(true));
      if (result === 'refused') throw new Error('WeChat refused the payment request.');
      emitNativeEvent('ztvWechatReturn', result === 'cancelled' ? -2 : 0);
      return result;
    },
  });
}

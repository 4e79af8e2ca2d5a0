import { useRef, useState } from 'react';

import { apiRequest } from '../../core/api';
import { recordOf } from '../../core/json';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';

const sentences = new Map<unknown, string>([
  ['joined', '已加入社群'],
  ['already_member', '你已经是社群成员'],
]);

/** Joins a free community at one press; `onJoined` is for what follows. */
export function useFreeJoin(communityId: string, token: string, onJoined: () => Promise<void>) {
  const isRunning = useRef(false);
  const [state, setState] = useState({ isBusy: false, message: '' });

  async function join(): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setState({ isBusy: true, message: '' });
    let message = '';
    try {
      const path = `/communities/${encodeURIComponent(communityId)}/join`;
      const reply = await apiRequest(path, { method: 'POST' }, token);
      const sentence = sentences.get(recordOf(reply).outcome);
      // Whatever else the server answers, nobody has joined.
      if (!sentence) throw new Error('当前候选版本未开放付费加入，且不会创建订单');
      message = sentence;
      setState({ isBusy: true, message });
      await onJoined();
    } catch (error) {
      message = mobileErrorMessage(error, '加入失败');
    }
    isRunning.current = false;
    setState({ isBusy: false, message });
  }
  return { ...state, join };
}

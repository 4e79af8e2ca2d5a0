import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { useOperation } from '../../../../core/currentness/useOperation';
import { ensure } from '../../../../core/ensure';
import { isConfirmed } from '../../../../core/isConfirmed';
import { userFacingError } from '../../../../core/messages/userFacing';
import { isAccessRefusal } from '../../../../core/request/apiError';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import type { FinanceScope } from '../../financeScope';
import {
  type InvoiceMode,
  loadMerchantInvoiceWorkspace,
  type MerchantInvoiceWorkspace,
} from '../invoiceWorkspace';
import type { UnkeptInvoicing } from '../unkeptInvoicing';
import { merchantPolicySaveStore } from './merchantPolicySaveStore';
import { OTHER_MERCHANT, recoverMerchantPolicySave, setMerchantInvoiceMode } from './policyClient';
import {
  MerchantPolicyPermissionError,
  type MerchantPolicySaveRequest,
  STILL_CONFIRMING,
} from './policySave';

export interface PolicyPanelProps {
  scope: FinanceScope;
  workspace: MerchantInvoiceWorkspace;
  chosen: UnkeptInvoicing['modes'];
  enabled: boolean;
  onAccessLost: () => void;
}

type Phase = 'unread' | 'ready' | 'unresolved' | 'settled';

export function usePolicyPanel({ scope, workspace, chosen, enabled, onAccessLost }: PolicyPanelProps) {
  const { merchant, policy } = workspace;
  const { focused } = useIOSRouteFocus();
  const [phase, setPhase] = useState<Phase>('unread');
  const [mode, setMode] = useState(() => {
    const earlier = chosen.get(merchant.id);
    return earlier?.version === policy.version ? earlier.mode : policy.processingMode;
  });
  // A save is compared with what the member chose on, which a new read of the list doesn't replace.
  const [base, setBase] = useState(workspace);
  const [shown, setShown] = useState(workspace.policy);
  const [request, setRequest] = useState<MerchantPolicySaveRequest>();
  useEffect(() => setShown(workspace.policy), [workspace]);

  const failure = (fallback: string, operation: 'read' | 'write') => (error: unknown) => {
    if (error instanceof MerchantPolicyPermissionError || isAccessRefusal(error)) onAccessLost();
    return userFacingError(error, fallback, { operation });
  };
  const { active, busy, message, failed, run, askAndRun, say, stop } = useOperation([], {
    active: focused,
    sentenceFor: failure(STILL_CONFIRMING, 'read'),
  });

  function settle(status: 'completed' | 'rejected'): string {
    setPhase('settled');
    return status === 'completed' ? '这次设置已保存' : '这次设置未保存，请查看最新设置后重试';
  }

  async function lookUp(stored: MerchantPolicySaveRequest, { signal, isCurrent }: RunningOperation) {
    say('正在核对上次保存结果…');
    const found = await recoverMerchantPolicySave(scope, stored, signal, isCurrent);
    if (!isCurrent()) return;
    setShown(found.workspace.policy);
    return found.receipt ? settle(found.receipt.status) : STILL_CONFIRMING;
  }

  const start = useSteadyCallback(async (running: RunningOperation) => {
    const stored = await merchantPolicySaveStore(scope, workspace.merchant.id)
      .read()
      .catch(() => 'unreadable' as const);
    if (stored === 'unreadable') return '原策略准备记录暂不可读，请勿重复提交。';
    if (!running.isCurrent()) return;
    setPhase(stored?.pending || stored?.request ? 'unresolved' : 'ready');
    setRequest(stored?.request);
    if (stored?.pending) {
      setMode(stored.mode);
      setBase({ ...workspace, policy: { ...workspace.policy, version: stored.expectedVersion } });
    }
    if (stored?.request) return lookUp(stored.request, running);
    return stored?.pending ? '旧保存记录缺少原请求编号，无法自动确认；请保留记录并联系支持。' : '';
  });
  useEffect(() => void run(start), [run, start]);

  const save = () =>
    askAndRun(
      () =>
        isConfirmed(
          '保存商户开票策略？',
          '此设置影响后续发票申请；不会替您完成开票授权，也不修改平台结算规则。',
          { text: '确认' },
        ),
      async ({ signal, isCurrent }) => {
        const { saveReceipt } = await setMerchantInvoiceMode(
          scope,
          base,
          mode,
          signal,
          enabled,
          isCurrent,
          (begun) => {
            if (!isCurrent()) return;
            setPhase('unresolved');
            setRequest(begun);
          },
        );
        return isCurrent() ? settle(saveReceipt.status) : '';
      },
      failure('策略结果尚未确认，请重新查询；不要重复提交', 'write'),
    );

  const prepareAgain = () =>
    run(
      async ({ signal, isCurrent }) => {
        say(message, { failed });
        const fresh = await loadMerchantInvoiceWorkspace(scope, signal, isCurrent);
        ensure(fresh.merchant.id === workspace.merchant.id, OTHER_MERCHANT);
        if (!isCurrent()) return;
        setBase(fresh);
        setShown(fresh.policy);
        setMode(fresh.policy.processingMode);
        chosen.delete(merchant.id);
        setPhase((before) => (before === 'settled' ? 'ready' : before));
      },
      failure('最新设置暂未确认，请稍后重新读取', 'read'),
    );

  return {
    phase,
    mode,
    shown,
    message,
    failed,
    save,
    prepareAgain,
    isIdle: active && !busy,
    isStale: phase === 'settled' || base.policy.version !== workspace.policy.version,
    lookUp: request && (() => run((running) => lookUp(request, running))),
    choose(next: InvoiceMode) {
      // The yes to an open question was meant for the earlier choice.
      stop();
      chosen.set(merchant.id, { mode: next, version: base.policy.version });
      setMode(next);
    },
  };
}

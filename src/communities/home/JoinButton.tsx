import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { Button, Checkbox } from '../../ui/widgets';
import type { HomeCommunity } from './homeCommunity';
import type { BuiltInJoining } from './useBuiltInJoin';

/** The way in on a home that has no membership section. */
export function JoinButton({ community, joining }: { community: HomeCommunity; joining: BuiltInJoining }) {
  const { isBusy, acceptanceSandbox, hasAgreed, setAgreed, join } = joining;
  const isPaid = community.joinFeeMinor > 0;
  if (isPaid && !acceptanceSandbox) return <Button title="付费加入暂未开放" disabled />;
  const title = isPaid ? mobileUserCopy('沙箱模拟加入') : '免费加入';
  return (
    <>
      {isPaid && (
        <Checkbox
          label={`我已阅读并同意《${community.name}社群加入协议》`}
          checked={hasAgreed}
          onChange={setAgreed}
        />
      )}
      <Button title={isBusy ? '处理中…' : title} onPress={() => void join(community)} />
    </>
  );
}

import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { Header, Notice, Screen } from '../../ui/widgets';

/** The place of a feature that this release has closed. It asks the server for nothing. */
export function CandidateUnavailable({ title }: { title: string }) {
  return (
    <Screen>
      <Header eyebrow="CANDIDATE MODE" title={title} />
      <Notice>
        {mobileUserCopy('当前候选版本已关闭此处的交易能力，不会初始化支付组件或请求交易数据。')}
      </Notice>
    </Screen>
  );
}

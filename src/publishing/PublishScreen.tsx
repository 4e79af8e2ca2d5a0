import { AndroidEditorButton, AndroidRootPageIntro } from '../ui/pageChrome';
import { Empty, Screen } from '../ui/widgets';
import { PublishScreenForm } from './form/PublishScreenForm';
import type { PublishFormProps } from './form/usePublishForm';

type Switches = 'commerceFeaturesEnabled' | 'acceptanceSandbox';
export type PublishScreenProps = Omit<PublishFormProps, 'communityId' | Switches> &
  Partial<Pick<PublishFormProps, Switches>>;

/** The tab on which a member creates something in the current community. Another community gets a new form. */
export function PublishScreen(props: PublishScreenProps) {
  const { accountId, access, navigate, commerceFeaturesEnabled = false, acceptanceSandbox = false } = props;
  const communityId = access?.currentCommunity?.communityId;
  if (!communityId) {
    return (
      <Screen androidCompact>
        <AndroidRootPageIntro title="选择社群后，分享内容与活动" />
        <Empty>请先在“社群”中加入或创建社群，再根据身份权限发布内容。</Empty>
        <AndroidEditorButton title="前往社群" variant="gold" onPress={() => navigate('communities')} />
      </Screen>
    );
  }
  return (
    <PublishScreenForm
      key={`${accountId}:${communityId}`}
      {...props}
      communityId={communityId}
      commerceFeaturesEnabled={commerceFeaturesEnabled}
      acceptanceSandbox={acceptanceSandbox}
    />
  );
}

import { useState } from 'react';

import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { AndroidSocialAction } from './AndroidSocialAction';
import { WechatShareSheet, type WechatShareSheetProps } from './WechatShareSheet';

export interface AndroidWechatShareActionProps extends Omit<WechatShareSheetProps, 'onClose'> {
  /** Whatever the caller's state belongs to: a change closes what was begun. */
  scopeKey: string;
}

/** Sends a public post, activity or course to WeChat. */
export function AndroidWechatShareAction(props: AndroidWechatShareActionProps) {
  const { target, token, webUrl, scopeKey, disabled = false } = props;
  const [open, setOpen] = useState(false);
  const identity = () =>
    JSON.stringify([scopeKey, token, target.subjectType, target.subjectId, webUrl, disabled]);
  return (
    <>
      <AndroidSocialAction icon="share" label="分享" disabled={disabled} onPress={() => setOpen(true)} />
      {open && (
        <OpaqueRenderScope identity={identity()}>
          <WechatShareSheet
            target={target}
            token={token}
            webUrl={webUrl}
            disabled={disabled}
            onClose={() => setOpen(false)}
          />
        </OpaqueRenderScope>
      )}
    </>
  );
}

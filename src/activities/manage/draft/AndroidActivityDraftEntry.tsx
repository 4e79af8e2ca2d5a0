import { useState } from 'react';
import { View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useLatest } from '../../../navigation/useLatest';
import { formStyles } from '../formStyles';
import {
  AndroidActivityListingPanel,
  type AndroidActivityListingPanelProps,
} from '../listing/AndroidActivityListingPanel';
import type { PanelReports } from '../usePanelReports';
import { AndroidActivityDraftEditor } from './AndroidActivityDraftEditor';
import { openActivityDraftClient } from './saving/openActivityDraftClient';

/** Two panels report as one, which is open while either is and closes the one that was opened last. */
function joinReports(owner: { readonly current: PanelReports }) {
  const closers = new Map<string, () => void>();
  const reportOf = (panel: string) => (close: (() => void) | null) => {
    if (close) closers.set(panel, close);
    else closers.delete(panel);
    owner.current.onOpenChange?.(closers.size > 0);
    owner.current.onCloseReady?.([...closers.values()].at(-1) ?? null);
  };
  return { editor: reportOf('editor'), listing: reportOf('listing') };
}

/** The draft editor and the listing panel of one activity. */
export function AndroidActivityDraftEntry(props: AndroidActivityListingPanelProps) {
  const { accountId, token, communityId, activityId, contextVersion } = props;
  const activity = { accountId, token, communityId, activityId };
  const identity = [accountId, token, communityId, activityId, contextVersion].join(':');
  const lease = useLease([identity]);
  const client = useScoped([lease], () =>
    openActivityDraftClient({ ...activity, isCurrent: lease.isCurrent }),
  );
  const owner = useLatest(props);
  const [report] = useState(() => joinReports(owner));
  if (!client) return null;
  return (
    <View style={formStyles.stack}>
      <AndroidActivityDraftEditor
        client={client}
        editorKey={identity}
        posterContext={{ accountId, token, communityId }}
        onCloseReady={report.editor}
      />
      <AndroidActivityListingPanel
        {...activity}
        contextVersion={contextVersion}
        onCloseReady={report.listing}
        onReasonChange={props.onReasonChange}
      />
    </View>
  );
}

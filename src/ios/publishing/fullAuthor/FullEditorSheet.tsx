import { useMemo, useState } from 'react';
import { View } from 'react-native';

import { isConfirmed } from '../../../core/isConfirmed';
import { IOSRootScreenContext, useIOSDesign } from '../../../ui/ios/design';
import { type IOSRoute, IOSRouteContext, useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Modal } from '../../../ui/Modal';
import { SafeArea } from '../../../ui/SafeArea';
import { Notice } from '../../../ui/widgets';
import { IOSActivityEditor } from '../../activities/editor/IOSActivityEditor';
import { IOSCourseDraftCreator } from '../../courses/editor/IOSCourseDraftCreator';
import { IOSCourseStructureEditor } from '../../courses/editor/IOSCourseStructureEditor';
import type { MainCreationScope } from '../quick/mainCreationReplies';
import { emptyMainPublishFields, type MainPublishFields } from '../quick/mainPublishFields';
import { activityOfQuickForm } from './fullAuthorDraft';

export interface FullAuthor extends MainCreationScope {
  token: string;
  contextVersion: string;
}

interface SheetProps extends FullAuthor {
  /** The quick form's input. An editor reads it from its own record only if it has never saved a draft. */
  carried: MainPublishFields | null;
  dirty: boolean;
  onDirty: (dirty: boolean) => void;
  onExit: () => void;
}

/** The full editor of a kind, over the whole screen. */
export function FullEditorSheet({
  kind,
  carried,
  dirty,
  onDirty,
  onExit,
  contextVersion,
  ...context
}: SheetProps) {
  const { theme, reduceMotion } = useIOSDesign();
  const { focused } = useIOSRouteFocus();
  const [courseId, onCreated] = useState('');
  const route = useMemo(
    (): IOSRoute => ({ native: true, nativeHeader: false, focused, setTitle: () => {}, setUnsaved: onDirty }),
    [focused, onDirty],
  );

  async function requestClose(): Promise<void> {
    const warning = '完整表单未保存的修改将丢弃，已保存草稿和简表原输入仍保留。';
    if (!dirty || (await isConfirmed('返回原简表？', warning, { text: '返回简表' }, '继续编辑'))) onExit();
  }

  function editor() {
    const common = { contextVersion, onExit };
    if (kind === 'activity') {
      const initial = carried ? activityOfQuickForm(carried) : undefined;
      return <IOSActivityEditor {...common} {...{ context, initial }} />;
    }
    if (courseId) return <IOSCourseStructureEditor {...common} {...context} courseId={courseId} />;
    const { title, body, price, lessonTitle } = carried ?? emptyMainPublishFields();
    const initial = { title, description: body, price, lessonTitle, articleBody: body };
    return <IOSCourseDraftCreator {...common} {...context} {...{ initial, onCreated }} />;
  }

  return (
    <Modal
      aria-label="完整表单"
      visible={focused}
      presentationStyle="fullScreen"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={() => void requestClose()}
    >
      <SafeArea accessibilityViewIsModal style={{ flex: 1, backgroundColor: theme.colors.background }}>
        <View style={{ paddingHorizontal: 16, paddingTop: 8 }}>
          <Notice>简表原输入和广场选项已保留。完整表单独立保存，返回不自动发布或再次创建。</Notice>
        </View>
        <IOSRouteContext.Provider value={route}>
          <IOSRootScreenContext.Provider value={false}>{editor()}</IOSRootScreenContext.Provider>
        </IOSRouteContext.Provider>
      </SafeArea>
    </Modal>
  );
}

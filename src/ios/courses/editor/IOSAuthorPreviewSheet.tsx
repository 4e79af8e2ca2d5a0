/*
 * Shows its children in a page sheet while visible and draws nothing otherwise; a press on close
 * counts only while the presentation it belongs to is current.
 */
import type { ReactNode } from 'react';

import { useIOSPresentationScope } from '../../forms/useIOSPresentationScope';
import { PageSheet } from '../../PageSheet';

interface SheetProps {
  visible: boolean;
  onClose: () => void;
  children: ReactNode;
}

export function IOSAuthorPreviewSheet({ visible, onClose, children }: SheetProps) {
  const isCurrent = useIOSPresentationScope(visible);
  if (!visible) return null;
  return (
    <PageSheet title="课程预览" closeTitle="返回课程编辑" onClose={() => isCurrent() && onClose()}>
      {children}
    </PageSheet>
  );
}

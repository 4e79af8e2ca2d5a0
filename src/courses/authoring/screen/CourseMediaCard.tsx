/*
 * Frames the controls for cover and lesson files in a titled card, with a notice that uploading,
 * saving the reference and publishing are separate steps.
 */
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { Card, Notice } from '../../../ui/widgets';
import { useCourseCardStyles } from '../../manage/courseCardStyles';

export function CourseMediaCard({ children }: { children?: ReactNode }) {
  const styles = useCourseCardStyles();
  return (
    <Card style={styles.belowButton}>
      <Text style={styles.title}>封面与私有课件</Text>
      <Notice>
        先上传，再明确保存关联。只替换未发布课件，不发布或更改收费；新课时需先保存取得原课时编号。
      </Notice>
      {children}
    </Card>
  );
}

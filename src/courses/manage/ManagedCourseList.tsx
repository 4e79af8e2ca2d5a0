import { Text, View } from 'react-native';

import { mobileBusinessStatus } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import { Pressable } from '../../ui/Pressable';
import { selectedState } from '../../ui/selectedState';
import { Button, Card, Notice, Pager, SectionTitle } from '../../ui/widgets';
import { useCourseCardStyles } from './courseCardStyles';
import type { CourseManagement } from './useCourseManagement';

interface ListProps {
  management: CourseManagement;
  lastViewed: string | null;
  onOpen: (courseId: string) => void;
}

export function ManagedCourseList({ management, lastViewed, onOpen }: ListProps) {
  const { page, busy, start, showPage } = management;
  const styles = useCourseCardStyles();
  return (
    <>
      <View style={styles.buttons}>
        <Button title="创建课程草稿" disabled={busy} onPress={start} />
        <Button title="刷新课程列表" variant="light" disabled={busy} onPress={() => showPage(1)} />
      </View>
      <SectionTitle>{page ? `社群课程 · 共 ${page.total} 门` : '社群课程'}</SectionTitle>
      {page?.items.map(({ id, title, status, lessonCount, learnerCount, priceMinor }) => {
        const facts = `${mobileBusinessStatus('course', status)} · ${lessonCount} 节 · ${learnerCount} 位学员`;
        const price = priceMinor === 0 ? '免费' : yuanText(priceMinor);
        return (
          <Pressable
            key={id}
            role="button"
            aria-label={`管理课程 ${title}`}
            accessibilityValue={{ text: `${facts} · ${price}` }}
            {...selectedState(id === lastViewed)}
            disabled={busy}
            onPress={() => onOpen(id)}
          >
            <Card style={styles.lines}>
              <Text style={styles.title}>{`${title}\u3000›`}</Text>
              {id === lastViewed && <Text style={styles.meta}>上次查看</Text>}
              <Text style={styles.meta}>{facts}</Text>
              <Text style={styles.line}>{price}</Text>
            </Card>
          </Pressable>
        );
      })}
      {page?.total === 0 && <Notice>还没有课程，可先创建草稿。</Notice>}
      <Pager
        hasPrevious={!!page && page.page > 1}
        hasNext={!!page && page.page * page.pageSize < page.total}
        disabled={busy}
        onPrevious={() => page && showPage(page.page - 1)}
        onNext={() => page && showPage(page.page + 1)}
      />
    </>
  );
}

import { Text } from 'react-native';

import { useTextStyles } from '../../../useTextStyles';
import { IOSCoursePagedList } from '../IOSCoursePagedList';

interface NumberedLinesProps<Item> {
  label: string;
  /** One for each lesson. */
  items: readonly Item[];
  enabled: boolean;
  line: (item: Item) => string;
}

export function NumberedLines<Item extends { lessonId: string }>({
  line,
  ...list
}: NumberedLinesProps<Item>) {
  const { body } = useTextStyles();
  return (
    <IOSCoursePagedList
      {...list}
      itemKey={({ lessonId }) => lessonId}
      renderItem={(item, index) => <Text style={body}>{`${index + 1}. ${line(item)}`}</Text>}
    />
  );
}

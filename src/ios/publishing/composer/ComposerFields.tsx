import { View } from 'react-native';

import { Field } from '../../../ui/widgets';
import type { FieldProps } from '../../../ui/widgets/Field';
import type { MainPublishFields } from '../quick/mainPublishFields';
import type { ComposerMode } from './composerForm';

type TextName = Exclude<keyof MainPublishFields, 'submitToPlaza'>;

/** The placeholders of each mode, row by row. */
const ROWS: Record<ComposerMode, [TextName, string][][]> = {
  post: [[['title', '标题']], [['body', '分享观点、方法、案例或社群动态…']]],
  activity: [
    [['title', '活动主题']],
    [['body', '活动介绍与参与价值']],
    [['location', '地点；留空表示线上活动']],
    [['startsAt', '开始时间（ISO 8601）']],
    [
      ['price', '票价（元）'],
      ['capacity', '名额'],
    ],
  ],
  course: [
    [['title', '课堂主题']],
    [['body', '课堂介绍与首节图文内容']],
    [['price', '价格（元）']],
    [['lessonTitle', '第一节标题']],
  ],
};

const TRAITS: Partial<Record<TextName, FieldProps>> = {
  body: { multiline: true },
  startsAt: { autoCapitalize: 'none' },
  price: { keyboardType: 'decimal-pad' },
  capacity: { keyboardType: 'number-pad' },
};

interface FieldsProps {
  mode: ComposerMode;
  fields: MainPublishFields;
  editable?: boolean;
  onEdit: (name: TextName, text: string) => void;
}

export function ComposerFields({ mode, fields, editable, onEdit }: FieldsProps) {
  return ROWS[mode].map((row, place) => (
    <View key={place} style={{ flexDirection: 'row', gap: 10 }}>
      {row.map(([name, placeholder]) => (
        <View key={name} style={{ flex: 1 }}>
          <Field
            {...TRAITS[name]}
            {...{ placeholder, editable }}
            aria-label={placeholder}
            value={fields[name]}
            onChangeText={(text) => onEdit(name, text)}
          />
        </View>
      ))}
    </View>
  ));
}

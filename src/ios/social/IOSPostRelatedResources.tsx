import { StyleSheet, Text, View } from 'react-native';

import { isUuidText } from '../../core/ids';
import { recordOf } from '../../core/json';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol } from '../../ui/ios/IOSSymbol';
import { useTextStyles } from '../useTextStyles';
import { SocialPressable } from './SocialPressable';

const looks = {
  courseDetail: {
    symbol: 'course',
    title: '关联课程',
    subtitle: '课程详情与访问权限',
    label: '查看关联课程',
    hint: '打开课程详情核对访问权限，不会自动购买',
  },
  activityDetail: {
    symbol: 'activity',
    title: '关联活动',
    subtitle: '活动详情与报名条件',
    label: '查看关联活动',
    hint: '打开活动详情核对报名条件，不会自动报名或付款',
  },
} as const;

export interface RelatedResource {
  screen: keyof typeof looks;
  id: string;
}

export function postRelatedResources(value: unknown): RelatedResource[] {
  const { courseId, activityId } = recordOf(value);
  const resources: RelatedResource[] = [];
  if (isUuidText(courseId)) resources.push({ screen: 'courseDetail', id: courseId });
  if (isUuidText(activityId)) resources.push({ screen: 'activityDetail', id: activityId });
  return resources;
}

export interface IOSPostRelatedResourcesProps {
  value: unknown;
  disabled: boolean;
  onOpen: (screen: RelatedResource['screen'], id: string) => void;
}

export function IOSPostRelatedResources({ value, disabled, onOpen }: IOSPostRelatedResourcesProps) {
  const { colors, radius } = useIOSDesign().theme;
  const text = useTextStyles();
  const resources = postRelatedResources(value);
  if (resources.length === 0) return null;
  const surface = { backgroundColor: colors.raised, borderRadius: radius.control };
  return (
    <View style={styles.stack}>
      {resources.map(({ screen, id }) => {
        const { symbol, title, subtitle, label, hint } = looks[screen];
        return (
          <SocialPressable
            key={screen}
            label={label}
            accessibilityHint={hint}
            disabled={disabled}
            onPress={() => onOpen(screen, id)}
            style={[styles.link, surface, disabled && styles.disabled]}
          >
            <IOSSymbol name={symbol} color={colors.accent} />
            <View style={styles.texts}>
              <Text style={text.callout}>{title}</Text>
              <Text style={text.footnote}>{subtitle}</Text>
            </View>
            <IOSSymbol name="chevron" size={14} />
          </SocialPressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  stack: { gap: 8 },
  link: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12 },
  texts: { flex: 1 },
  disabled: { opacity: 0.5 },
});

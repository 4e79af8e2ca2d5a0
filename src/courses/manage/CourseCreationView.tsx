import { Text, type TextInputProps, View } from 'react-native';

import { authoringCreationUnavailable } from '../../publishing/creation/creationRelease';
import { AndroidAuthoringField } from '../../ui/pageChrome';
import { Button, Card, Notice } from '../../ui/widgets';
import { AndroidCourseCategorySuggestions } from '../authoring/AndroidCourseCategorySuggestions';
import { courseDeadlineDisplay } from '../authoring/courseDeadline';
import { useCourseCardStyles } from './courseCardStyles';
import type { CourseCreationDraft } from './courseCreationDraft';
import { type CourseManagement, createdStatusLabel } from './useCourseManagement';

interface CreationProps {
  management: CourseManagement;
  onOpen: (courseId: string) => void;
}

export function CourseCreationView({ management, onOpen }: CreationProps) {
  const { view, form, creation, enabled } = management;
  return (
    <>
      <Notice>当前创建免费草稿；不会直接发布。封面和课件可在创建后上传。</Notice>
      {!enabled && <Notice>{authoringCreationUnavailable}</Notice>}
      {creation.state === 'pending' && (
        <Notice>原创建请求已保留，请查询原请求结果，不要重复创建；未查询到结果也不代表创建失败。</Notice>
      )}
      {creation.state === 'created' && (
        <Notice>原课程状态：{createdStatusLabel(creation)}。可打开原课程查看详情。</Notice>
      )}
      {view === 'preview' ? <PreviewCard {...form} /> : <FormCard {...management} />}
      <View style={useCourseCardStyles().buttons}>
        <Actions management={management} onOpen={onOpen} />
      </View>
    </>
  );
}

function FormCard({ form, editable, edit }: CourseManagement) {
  const field = (name: keyof CourseCreationDraft, label: string, input: TextInputProps) => (
    <AndroidAuthoringField
      label={label}
      placeholder={label}
      value={form[name]}
      editable={editable}
      onChangeText={(text) => edit({ [name]: text })}
      {...input}
    />
  );
  const count = { maxLength: 4, keyboardType: 'number-pad' } as const;
  return (
    <Card>
      {field('title', '课程名称', { maxLength: 160 })}
      {field('description', '课程介绍', { maxLength: 10_000, multiline: true })}
      {field('category', '课程分类', { maxLength: 80 })}
      <AndroidCourseCategorySuggestions
        value={form.category}
        disabled={!editable}
        onSelect={(category) => edit({ category })}
      />
      {field('validityDays', '有效天数（留空为不限）', count)}
      {field('deliveryDueAt', '交付时间（可留空）', {
        maxLength: 40,
        value: courseDeadlineDisplay(form.deliveryDueAt),
      })}
      {field('plannedLessonCount', '计划总课时数', count)}
    </Card>
  );
}

function PreviewCard(form: CourseCreationDraft) {
  const styles = useCourseCardStyles();
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{form.title || '尚未填写课程名称'}</Text>
      <Text style={styles.line}>{form.description || '尚未填写课程介绍'}</Text>
      <Text style={styles.meta}>分类：{form.category}</Text>
      <Text style={styles.meta}>免费 · 计划 {form.plannedLessonCount} 节</Text>
      <Text style={styles.meta}>有效期：{form.validityDays || '不限'}</Text>
      <Text style={styles.meta}>交付时间：{courseDeadlineDisplay(form.deliveryDueAt) || '未设置'}</Text>
      <Notice>仅本机预览，未提交课程。</Notice>
    </Card>
  );
}

function Actions({ management, onOpen }: CreationProps) {
  const { view, creation, busy, editable, enabled } = management;
  const { state, courseId } = creation;
  if (state === 'pending') {
    return <Button title="核对上次创建" disabled={busy || !enabled} onPress={management.check} />;
  }
  if (state === 'created' && courseId) {
    return (
      <>
        <Button title="打开原课程" disabled={busy} onPress={() => onOpen(courseId)} />
        <Button title="开始下一次创建" disabled={busy} onPress={management.start} />
      </>
    );
  }
  return (
    <>
      <Button title="保存本机草稿" variant="light" disabled={!editable} onPress={management.save} />
      {view !== 'preview' && (
        <Button title="预览课程" variant="light" disabled={busy} onPress={management.preview} />
      )}
      <Button title="创建免费课程草稿" disabled={!editable || !enabled} onPress={management.create} />
      {state === 'local' && (
        <Button title="删除本机草稿" variant="light" disabled={!editable} onPress={management.discard} />
      )}
    </>
  );
}

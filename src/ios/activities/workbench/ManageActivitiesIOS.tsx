import type { Navigate } from '../../../navigation/routes';
import {
  Button,
  ButtonRow,
  Card,
  Empty,
  Field,
  Header,
  Notice,
  Outcome,
  Screen,
  SectionTitle,
  TextLine,
} from '../../../ui/widgets';
import type { ActivityContext } from '../managedActivity';
import { ConsoleActivityCard } from './ConsoleActivityCard';
import type { QuickForm } from './quickActivity';
import { useActivityConsole } from './useActivityConsole';

export interface ManageActivitiesIOSProps extends ActivityContext {
  contextVersion: string;
  navigate: Navigate;
}

/** The reduced console: it writes directly and reads nothing back. The workbench checks each write. */
export function ManageActivitiesIOS({ contextVersion, navigate, ...context }: ManageActivitiesIOSProps) {
  const desk = useActivityConsole(context, contextVersion);
  const { activities, message, phase, form, locked } = desk;
  const fieldOf = (name: keyof QuickForm, label: string) => ({
    'aria-label': label,
    placeholder: label,
    value: form[name],
    editable: !locked,
    onChangeText: (text: string) => desk.editForm({ [name]: text }),
  });
  // These begin with a value, which hides the placeholder.
  const labelled = (name: keyof QuickForm, label: string, inputMode: 'text' | 'decimal' | 'numeric') => (
    <>
      <TextLine kind="label">{label}</TextLine>
      <Field autoCapitalize="none" inputMode={inputMode} {...fieldOf(name, label)} />
    </>
  );

  const head = (
    <>
      <Header
        eyebrow="ACTIVITY OPERATIONS"
        title="活动经营管理"
        action={
          <Button title="返回" variant="light" onPress={() => navigate('management', context.communityId)} />
        }
      />
      {message !== '' && <Outcome>{message}</Outcome>}
      {phase !== 'idle' && <Notice>{phase === 'confirming' ? '等待你确认操作' : '正在处理请求…'}</Notice>}
      <Notice>社群内活动即时发布；投稿公共广场时才进入平台审核。</Notice>
      <SectionTitle>发布线下活动</SectionTitle>
      <Card>
        <Field {...fieldOf('title', '活动名称')} />
        <Field multiline {...fieldOf('description', '活动介绍')} />
        <Field {...fieldOf('location', '活动地点')} />
        {labelled('start', '开始时间（ISO 8601）', 'text')}
        <ButtonRow>
          {labelled('price', '票价（元）', 'decimal')}
          {labelled('capacity', '容量', 'numeric')}
        </ButtonRow>
        <Button
          title="发布到当前社群"
          disabled={locked || form.title.length < 2 || !form.description || !form.location}
          onPress={desk.create}
        />
      </Card>
      <SectionTitle>活动与报名 · 共 {activities.length} 场</SectionTitle>
    </>
  );

  return (
    <Screen virtualized keptAbove={head}>
      {activities.length === 0 && !desk.loading && <Empty>暂无已发布活动</Empty>}
      {activities.map((activity) => (
        <ConsoleActivityCard key={activity.id} {...{ activity, desk }} />
      ))}
    </Screen>
  );
}

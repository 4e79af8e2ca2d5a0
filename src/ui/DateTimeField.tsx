import { useLayoutEffect, useRef, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { serverNow } from '../core/serverClock';
import { paletteStyles } from './appearance/paletteStyles';
import {
  besideMonth,
  formatLocalDateTime,
  localCalendarDays,
  localDateTimeToIso,
  readLocalDateTime,
  twoDigits,
  type LocalDateTime,
} from './localDateTime';
import { Modal } from './Modal';
import { AndroidAuthoringField, AndroidEditorButton } from './pageChrome';
import { Pressable } from './Pressable';
import { SafeArea } from './SafeArea';
import { selectedState } from './selectedState';
import { socialTokens } from './tokens';
import { Spoken } from './widgets/Spoken';
import { useReducedMotionPreference } from './widgets/useReducedMotionPreference';

export interface AndroidLocalDateTimeFieldProps {
  /** An ISO 8601 instant, or the empty text while nothing is chosen. */
  value: string;
  onChange: (instant: string) => void;
  disabled?: boolean;
  /** The form that the field belongs to; a change closes the picker. */
  scopeKey?: string;
  label?: string;
}

/** A moment in the phone's own time zone. */
export function AndroidLocalDateTimeField(props: AndroidLocalDateTimeFieldProps) {
  const { value, onChange, disabled = false, scopeKey, label = '开始时间' } = props;
  const styles = useStyles();
  const reduceMotion = useReducedMotionPreference();
  const [open, setOpen] = useState(false);
  // The picker is made when it's first opened: the first modal has a browser style the whole page anew.
  const isMade = useRef(false);
  isMade.current ||= open;
  const close = () => setOpen(false);
  // What is being picked was meant for the form as it was.
  useLayoutEffect(close, [value, scopeKey, disabled]);
  return (
    <View style={styles.field}>
      <Text style={styles.label}>{label}</Text>
      <AndroidEditorButton
        title={formatLocalDateTime(value)}
        variant="light"
        disabled={disabled}
        onPress={() => setOpen(true)}
      />
      {isMade.current && (
        <Modal
          aria-label={`选择${label}`}
          visible={open}
          animationType={reduceMotion ? 'none' : 'slide'}
          onRequestClose={close}
        >
          <Picker
            value={value}
            label={label}
            onCancel={close}
            onConfirm={(instant) => {
              onChange(instant);
              close();
            }}
          />
        </Modal>
      )}
    </View>
  );
}

interface PickerProps {
  value: string;
  label: string;
  onCancel: () => void;
  onConfirm: (instant: string) => void;
}

function Picker({ value, label, onCancel, onConfirm }: PickerProps) {
  const styles = useStyles();
  const [choice, setChoice] = useState(
    () => readLocalDateTime(value) ?? readLocalDateTime(new Date(serverNow()).toISOString())!,
  );
  const [hour, setHour] = useState(() => twoDigits(choice.hour));
  const [minute, setMinute] = useState(() => twoDigits(choice.minute));
  const [message, setMessage] = useState('');

  const confirm = () => {
    const digits = [hour, minute].every((text) => /^\d{1,2}$/.test(text));
    const time = { hour: Number(hour), minute: Number(minute) };
    const instant = digits ? localDateTimeToIso({ ...choice, ...time }) : null;
    if (instant) onConfirm(instant);
    else setMessage('请选择有效日期，并填写0–23时、0–59分；该本地时间必须存在。');
  };

  return (
    <SafeArea style={styles.page}>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        <Text role="heading" style={styles.title}>
          选择{label}
        </Text>
        <Text style={styles.note}>按设备本地时区选择日期和时间</Text>
        <View style={styles.months}>
          <AndroidEditorButton
            title="上个月"
            variant="light"
            onPress={() => setChoice(besideMonth(choice, -1))}
          />
          <Text maxFontSizeMultiplier={1.4} style={styles.month}>
            {choice.year}年{choice.month}月
          </Text>
          <AndroidEditorButton
            title="下个月"
            variant="light"
            onPress={() => setChoice(besideMonth(choice, 1))}
          />
        </View>
        <Calendar choice={choice} onChoose={(day) => setChoice({ ...choice, day })} />
        <View style={styles.time}>
          <TimePart label="时（0–23）" value={hour} onChange={setHour} />
          <TimePart label="分（0–59）" value={minute} onChange={setMinute} />
        </View>
        {message ? (
          <Spoken role="alert">
            <Text style={styles.message}>{message}</Text>
          </Spoken>
        ) : null}
        <View>
          <AndroidEditorButton title="确认时间" onPress={confirm} />
          <AndroidEditorButton title="取消" variant="light" onPress={onCancel} />
        </View>
      </ScrollView>
    </SafeArea>
  );
}

function TimePart(props: { label: string; value: string; onChange: (text: string) => void }) {
  return (
    <AndroidAuthoringField
      inline
      label={props.label}
      value={props.value}
      onChangeText={props.onChange}
      keyboardType="number-pad"
      maxLength={2}
      selectTextOnFocus
    />
  );
}

const weekdays = ['日', '一', '二', '三', '四', '五', '六'];

function Calendar({ choice, onChoose }: { choice: LocalDateTime; onChoose: (day: number) => void }) {
  const styles = useStyles();
  const days = localCalendarDays(choice.year, choice.month);
  return (
    <ScrollView horizontal contentContainerStyle={styles.calendar} keyboardShouldPersistTaps="handled">
      <View style={styles.weeks}>
        <View style={styles.week}>
          {weekdays.map((name) => (
            <Text key={name} style={styles.weekday}>
              {name}
            </Text>
          ))}
        </View>
        {[0, 7, 14, 21, 28, 35].map((week) => (
          <View key={week} style={styles.week}>
            {days.slice(week, week + 7).map((day, weekday) => {
              if (day === null) return <View key={weekday} style={styles.day} />;
              const selected = day === choice.day;
              return (
                <Pressable
                  key={weekday}
                  role="button"
                  aria-label={`${choice.year}年${choice.month}月${day}日`}
                  {...selectedState(selected)}
                  onPress={() => onChoose(day)}
                  style={({ pressed }) => [
                    styles.day,
                    pressed && styles.dayPressed,
                    selected && styles.daySelected,
                  ]}
                >
                  <Text style={[styles.dayText, selected && styles.dayTextSelected]}>{day}</Text>
                </Pressable>
              );
            })}
          </View>
        ))}
      </View>
    </ScrollView>
  );
}

const useStyles = paletteStyles((palette) => ({
  field: { gap: 8 },
  label: { fontWeight: '600', color: palette.text },

  page: { flex: 1, backgroundColor: palette.background },
  content: {
    width: '100%',
    maxWidth: socialTokens.contentMaxWidth,
    alignSelf: 'center',
    padding: 20,
    gap: 16,
  },
  title: { fontSize: 22, fontWeight: '700', color: palette.text },
  note: { color: palette.secondaryText },
  months: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  // As far down as the buttons beside it.
  month: { flex: 1, marginTop: 10, textAlign: 'center', fontWeight: '600', color: palette.text },
  calendar: { flexGrow: 1 },
  weeks: { flex: 1, minWidth: 336 },
  week: { flexDirection: 'row' },
  weekday: { flex: 1, textAlign: 'center', color: palette.secondaryText },
  day: {
    flex: 1,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: socialTokens.radius.control,
  },
  dayPressed: { backgroundColor: palette.raised },
  daySelected: { backgroundColor: palette.primary },
  dayText: { color: palette.text },
  dayTextSelected: { color: palette.onPrimary },
  time: { flexDirection: 'row', gap: 12 },
  message: { color: palette.danger },
}));

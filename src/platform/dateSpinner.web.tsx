import type { DateSpinnerProps } from './dateSpinnerProps';

const localText = (date: Date) =>
  new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);

/** The browser's own field. It keeps its text, which is no moment yet while it's being typed. */
export function DateSpinner({ value, onChange, label, dark, textColor, height, testID }: DateSpinnerProps) {
  return (
    <input
      type="datetime-local"
      lang="zh-CN"
      aria-label={label}
      defaultValue={localText(value)}
      onChange={({ target }) => onChange(new Date(target.value))}
      style={{
        alignSelf: 'center',
        height,
        border: 0,
        background: 'none',
        font: '22px system-ui',
        color: textColor,
        colorScheme: dark ? 'dark' : 'light',
      }}
      data-testid={testID}
    />
  );
}

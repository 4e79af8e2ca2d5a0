/** The phone's own control for a date with its time, in the phone's time zone. */
export interface DateSpinnerProps {
  value: Date;
  /** Every moment that it's turned to. One that is half typed comes as an invalid date. */
  onChange: (date: Date) => void;
  label: string;
  dark: boolean;
  textColor: string;
  height: number;
  testID?: string;
}

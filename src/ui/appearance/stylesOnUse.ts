import { StyleSheet } from 'react-native';

/** As `StyleSheet.create`, but a style costs nothing until something is drawn with it. */
export function stylesOnUse<Styles extends StyleSheet.NamedStyles<Styles>>(styles: Styles): Styles {
  const created: Partial<Styles> = {};
  return new Proxy(styles, {
    get(_, name) {
      const key = name as keyof Styles;
      if (styles[key]) created[key] ??= StyleSheet.create({ style: styles[key] }).style;
      return created[key];
    },
  });
}

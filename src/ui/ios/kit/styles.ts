import { stylesOnUse } from '../../appearance/stylesOnUse';
import { chromeStyles } from './chromeStyles';
import { widgetStyles } from './widgetStyles';

/** The kit's base look, in light colours. Its widgets lay those of the scheme or the theme over it. */
export const styles = stylesOnUse({ ...widgetStyles, ...chromeStyles });

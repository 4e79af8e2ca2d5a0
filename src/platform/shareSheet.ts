import { shareAsync } from 'expo-sharing';
import { Platform, Share } from 'react-native';

import type { ShareSheet } from './ports';

export const shareSheet: ShareSheet = {
  async share(content) {
    if ('fileUri' in content) {
      await shareAsync(content.fileUri, { dialogTitle: content.title, mimeType: content.mimeType });
      return 'unknown';
    }
    const { title, message, url } = content;
    // Android passes on the message alone.
    const losesUrl = Platform.OS === 'android' && url !== undefined && !message.includes(url);
    const { action } = await Share.share(
      { title, url, message: losesUrl ? `${message}\n${url}` : message },
      { dialogTitle: title },
    );
    // Android answers "shared" as soon as its sheet is open, whatever the member does there.
    return action === Share.sharedAction ? 'shared' : 'dismissed';
  },
};

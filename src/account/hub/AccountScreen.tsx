import { Image, Text, View } from 'react-native';

import type { User } from '../../navigation/user';
import { InitialAvatar } from '../../social/people/InitialAvatar';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidFlatSection, androidRootStyles } from '../../ui/pageChrome';
import { Screen } from '../../ui/widgets';
import { avatarAddress } from '../avatarAddress';
import { ownTexts } from '../ownTexts';
import type { AccountServicesOptions } from './accountServices';
import { AndroidAccountServices } from './AndroidAccountServices';

export interface AccountScreenProps extends AccountServicesOptions {
  user: User;
}

/** The tab 我的: who is signed in, and the way to all that is theirs. It asks the server nothing. */
export function AccountAndroid({ user, ...services }: AccountScreenProps) {
  const styles = useStyles();
  const { publicId, phoneMasked, phoneVerified } = user;
  const { avatarUrl, nickname } = ownTexts(user);
  return (
    <Screen androidCompact>
      <AndroidFlatSection onPress={() => services.navigate('profile')} testID="account-profile">
        <View style={styles.line}>
          {avatarUrl ? (
            <Image aria-hidden source={{ uri: avatarAddress(avatarUrl) }} style={styles.avatar} />
          ) : (
            <InitialAvatar name={nickname} size={androidRootStyles.profileAvatar.width} />
          )}
          <View style={styles.texts}>
            <Text style={styles.name}>{nickname}</Text>
            <Text selectable style={styles.meta}>{`Zentrova通行证 ${publicId}`}</Text>
            <Text style={styles.meta}>{`${phoneMasked} · ${phoneVerified ? '手机号已验证' : '待验证'}`}</Text>
          </View>
          <Text aria-hidden style={styles.chevron}>
            ›
          </Text>
        </View>
      </AndroidFlatSection>
      <AndroidAccountServices {...services} />
    </Screen>
  );
}

export { AccountAndroid as AccountScreen };

const useStyles = paletteStyles((palette) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  avatar: { ...androidRootStyles.profileAvatar, backgroundColor: palette.raised },
  texts: { flex: 1, minWidth: 0 },
  name: { ...androidRootStyles.profileName, color: palette.text },
  meta: { ...androidRootStyles.profileMeta, color: palette.secondaryText },
  chevron: { ...androidRootStyles.profileChevron, color: palette.secondaryText },
}));

// The page of gate.ts: a form that holds nothing but the verification gate.
import { useCallback, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Text, View } from 'react-native';

import { HumanVerificationGate } from '../src/auth/verification/HumanVerificationGate';
import { installNativeModule } from '../src/platform/nativeModules.web';
import { verificationCompute } from '../src/platform/verificationCompute/verificationCompute.web';

declare global {
  interface Window {
    solvedByPhone: number;
  }
}
window.solvedByPhone = 0;

function Form() {
  const [token, setToken] = useState('');
  const onChange = useCallback((next: string) => setToken(next), []);
  return (
    <View>
      <HumanVerificationGate value={token} onChange={onChange} purpose="sms_login" disabled={false} />
      <Text testID="token">{token}</Text>
    </View>
  );
}

if (location.hash === '#phone') {
  installNativeModule('ZtvVerificationCompute', {
    ...verificationCompute,
    solve(...puzzle: Parameters<typeof verificationCompute.solve>) {
      window.solvedByPhone++;
      return verificationCompute.solve(...puzzle);
    },
  });
}
createRoot(document.body).render(<Form />);

import { useEffect, useState } from 'react';
import { ScrollView, Text } from 'react-native';

import { apiRequest } from '../core/api';

/** Stands in for the shell until there is a sign-in. */
export function Root() {
  const [answer, setAnswer] = useState('正在连接…');
  useEffect(() => {
    apiRequest('/auth/human-verification/config?platform=android').then(
      (config) => setAnswer(JSON.stringify(config, null, 2)),
      (error: Error) => setAnswer(error.message),
    );
  }, []);
  return (
    <ScrollView contentContainerStyle={{ padding: 24, gap: 16 }}>
      <Text style={{ fontSize: 28, fontWeight: '700' }}>Zentrova</Text>
      <Text style={{ fontSize: 16 }}>登录页面还没有建好。服务器已经可以回答：</Text>
      <Text style={{ fontSize: 14 }}>{answer}</Text>
    </ScrollView>
  );
}

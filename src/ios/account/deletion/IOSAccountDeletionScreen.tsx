/*
 * Joins the shared deletion page to the controller that reads the status and sends the request.
 * Both of the page's actions lead to inspect, and only the one that passes a question can end in a
 * deletion.
 */
import { type AccountDeletionScreenProps, DeletionPage } from '../../../account/deletion/DeletionPage';
import { isConfirmed } from '../../../core/isConfirmed';
import { useController } from '../../../core/useController';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { createIOSAccountDeletion } from './createIOSAccountDeletion';

const TEXTS = {
  eyebrow: 'ACCOUNT',
  explanations: [
    '注销不是退出登录。提交前请处理未完成交易、退款及社群管理交接。账号资料和内容将按隐私政策删除，或移除其中可识别个人的信息，依法必须保留的财务及风控记录除外。',
    '提交前会核对当前账号及注销条件；若还有未处理事项或不符合注销条件，不能继续提交。',
  ],
  testID: 'deletion',
};

/**
 * Another account or token makes a new identity, so that a controller built from the old props
 * isn't used for the new session.
 */
export function IOSAccountDeletionScreen(props: AccountDeletionScreenProps) {
  return (
    <OpaqueRenderScope identity={`${props.user.id}:${props.token}`}>
      <DeletionSession {...props} />
    </OpaqueRenderScope>
  );
}

function DeletionSession(props: AccountDeletionScreenProps) {
  const [state, deletion] = useController(() => createIOSAccountDeletion(props));
  // Handed over uncalled: the controller asks only after it has checked the status and the
  // identity.
  const confirm = () =>
    isConfirmed(
      '确认永久注销账号？',
      `将注销 ${props.user.publicId}，不是退出登录。个人资料与内容将按隐私政策处理；依法需保留的交易记录不会立即删除。此操作不可撤销。`,
      { text: '确认注销', style: 'destructive' },
      '保留账号',
    );
  return (
    <DeletionPage
      {...props}
      state={state}
      texts={TEXTS}
      onBack={() => props.navigate('settings')}
      onPrepare={() => void deletion.inspect(confirm)}
      onRefresh={() => void deletion.inspect()}
    />
  );
}

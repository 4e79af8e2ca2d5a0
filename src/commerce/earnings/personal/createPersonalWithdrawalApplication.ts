import { isWithdrawalKey } from '../../../core/ids';
import { exclusive, queued } from '../../../core/journal/exclusive';
import { isSafeInteger } from '../../../core/json';
import { UserInputError } from '../../../core/messages/inputErrors';
import type { ClientContext } from '../../../core/request/scopedRequest';
import { isNotFound, saying } from '../records/refusals';
import { createWithdrawalRequests } from '../createWithdrawalRequests';
import {
  openPersonalJournal,
  type PersonalJournalPorts,
  personalScope,
  type PersonalWithdrawalJournal,
  type PersonalWithdrawalScope,
} from './personalJournal';
import {
  PERSONAL_PATH,
  personalApplicationTerminal,
  personalSessionEnded,
  type PersonalWithdrawal,
  readPersonalEligibility,
  readPersonalWithdrawal,
} from './personalWithdrawal';

export interface PersonalWithdrawalOptions extends Omit<ClientContext, 'onSessionExpired'> {
  scope: PersonalWithdrawalScope;
  ports: PersonalJournalPorts & { uuid: () => string };
}

/** The application in hand. There is no record while the server knows nothing of the journal's key. */
export interface PersonalOriginal {
  journal: PersonalWithdrawalJournal | null;
  record: PersonalWithdrawal | null;
}

export type PersonalWithdrawalApplication = ReturnType<typeof createPersonalWithdrawalApplication>;
export type CreatePersonalApplication = (isCurrent: () => boolean) => PersonalWithdrawalApplication;

/** An application is sent once in its life. From then on the server is only asked what became of it. */
export function createPersonalWithdrawalApplication(options: PersonalWithdrawalOptions) {
  const { ports } = options;
  const scope = personalScope
    .where(() => options.token !== '')
    .require(options.scope, saying('个人提现账户或环境未确认，请重新进入'));
  const scopeText = JSON.stringify(scope);
  const lock = { space: 'personal withdrawal', key: scopeText };
  const { current, send } = createWithdrawalRequests(options, personalSessionEnded, { cache: 'no-store' });
  const storeFor = (signal: AbortSignal) => openPersonalJournal(scopeText, ports, () => current(signal));

  const inTurn = <T>(signal: AbortSignal, operation: () => Promise<T>) =>
    queued(lock, async () => {
      current(signal);
      return operation();
    });
  const write = <T>(signal: AbortSignal, operation: () => Promise<T>) =>
    exclusive(lock, saying('原申请正在处理，请勿重复操作'), () => inTurn(signal, operation));

  async function name(journal: PersonalWithdrawalJournal, reply: unknown, signal: AbortSignal) {
    const record = readPersonalWithdrawal(reply, scope.accountId, journal);
    return { journal: await storeFor(signal).save({ ...journal, withdrawalId: record.id }), record };
  }

  async function queryByKey(
    journal: PersonalWithdrawalJournal,
    signal: AbortSignal,
  ): Promise<PersonalOriginal> {
    let reply: unknown;
    try {
      reply = await send(`${PERSONAL_PATH}/query-original`, signal, {
        idempotencyKey: journal.idempotencyKey,
      });
    } catch (error) {
      if (!isNotFound(error)) throw error;
      current(signal);
      return { journal, record: null };
    }
    return name(journal, reply, signal);
  }

  const readById = async (journal: PersonalWithdrawalJournal, signal: AbortSignal) =>
    readPersonalWithdrawal(
      await send(`${PERSONAL_PATH}/${journal.withdrawalId}`, signal),
      scope.accountId,
      journal,
    );

  async function eligibility(signal: AbortSignal) {
    const paths = [`${PERSONAL_PATH}/capabilities`, '/me/kyc', '/me/earnings'];
    const [capability, kyc, earnings] = await Promise.all(paths.map((path) => send(path, signal)));
    return readPersonalEligibility({ capability, kyc, earnings }, scope.accountId);
  }

  return {
    eligibility,

    load: (signal: AbortSignal) =>
      inTurn(signal, async (): Promise<PersonalOriginal> => {
        const journal = await storeFor(signal).read();
        if (!journal) return { journal: null, record: null };
        if (!journal.withdrawalId) return queryByKey(journal, signal);
        return { journal, record: await readById(journal, signal) };
      }),

    submit: (amountMinor: number, confirmed: boolean, signal: AbortSignal) =>
      write(signal, async () => {
        if (!confirmed) throw new UserInputError('请先确认税前申请金额');
        const store = storeFor(signal);
        if (await store.read()) throw new UserInputError('已有原申请，请先核对原申请，勿重复申请');
        const { eligible, capability, withdrawableMinor } = await eligibility(signal);
        if (!eligible) throw new UserInputError('当前个人提现申请不可用，请核对认证、余额及开放状态');
        const most = Math.min(capability.maximumMinor ?? 0, withdrawableMinor ?? 0);
        if (!isSafeInteger(amountMinor, capability.minimumMinor, most)) {
          throw new UserInputError('申请金额不在当前可用范围内');
        }
        const idempotencyKey = ports.uuid();
        if (!isWithdrawalKey(idempotencyKey)) throw new UserInputError('原申请标识未就绪，未提交');
        const journal = await store.save({
          version: 1,
          scope,
          amountMinor,
          idempotencyKey,
          withdrawalId: null,
        });
        const reply = await send(PERSONAL_PATH, signal, { amountMinor, idempotencyKey });
        return (await name(journal, reply, signal)).record;
      }),

    retryOriginal: (confirmed: boolean, signal: AbortSignal) =>
      write(signal, async () => {
        const journal = await storeFor(signal).read();
        if (!confirmed || !journal || journal.withdrawalId) {
          throw new UserInputError('只可明确重试结果未知的原申请；已知编号请查原单');
        }
        const { record } = await queryByKey(journal, signal);
        if (!record) throw new UserInputError('原申请结果仍未确认，记录已保留，请稍后重新查询');
        return record;
      }),

    completeOriginal: (confirmed: boolean, signal: AbortSignal) =>
      write(signal, async () => {
        const store = storeFor(signal);
        const journal = await store.read();
        if (!confirmed || !journal?.withdrawalId) throw new UserInputError('请先核对原申请');
        if (!personalApplicationTerminal(await readById(journal, signal))) {
          throw new UserInputError('原申请尚未结束，请继续查原单');
        }
        await store.remove();
      }),
  };
}

/*
 * Leads a ticket from camera permission through scan and preview to the confirmed check-in. begin,
 * scan and confirm go through the one run of useOperation, which gives them the means to notice
 * that they are outdated. State lies in two stores: sight holds camera and preview and ends with
 * the stay, while sheet holds flags that outlast it. That split keeps a dispatched check-in locked
 * after the app was left and entered again.
 */
import { createViewState } from '../../../core/createViewState';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { links } from '../../../platform/links';
import type { QrCameraProps } from '../../../platform/ports';
import { cameraAccess } from '../../../platform/qrCamera';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import type { ActivityContext } from '../managedActivity';
import {
  type CheckinPreview,
  NOT_A_TICKET,
  parseTicketCredential,
  prepareCheckin,
  submitCheckin,
} from './ticketCheckin';

export interface TicketScanProps {
  context: ActivityContext;
  activityId: string;
  /** The check-in is about to be sent. */
  onDispatch: () => void;
  onConfirmed: () => void;
}

/** What ends with the stay. */
interface Sight {
  camera: QrCameraProps | null;
  preview: CheckinPreview | null;
}

const STOPPED: Sight = { camera: null, preview: null };
const NO_CAMERA = '相机暂不可用，请返回使用手工签到码。';
const UNCONFIRMED = '签到结果尚未确认，请返回查询原报名记录，不要重复核销。';

const scanFailure = (error: unknown) =>
  error instanceof Error && error.message === NOT_A_TICKET
    ? NOT_A_TICKET
    : '票券或管理权限未确认，请核对当前活动后重新扫码。';

export function useTicketScan({ context, activityId, onDispatch, onConfirmed }: TicketScanProps) {
  const sheet = useScoped([], () => createViewState({ dispatched: false, settingsNeeded: false }));
  // Reads the store at the moment of the call, so that a failure sees a dispatch made since the
  // last render; a captured value would still say false.
  const wasDispatched = () => sheet.getSnapshot().dispatched;
  const { active, busy, message, isCurrent, run, say, stop } = useOperation([], {
    active: useIOSRouteFocus().focused,
    sentenceFor: () => (wasDispatched() ? UNCONFIRMED : '票券资料、权限或有效期已变化，请重新扫码核对。'),
    onLeave: () => (wasDispatched() ? UNCONFIRMED : '扫码已暂停；返回后请重新开启相机并核对权限。'),
  });
  const sight = useScoped([isCurrent], () => createViewState(STOPPED));

  /** The first code or failure ends a run of the camera, so its later frames count for nothing. */
  function startCamera(): void {
    function endsRun(): boolean {
      // Identity tells the runs apart: after a restart, a callback of the old camera meets another
      // object here. The constant is declared below but is set before a callback can run.
      if (sight.getSnapshot().camera !== camera) return false;
      sight.change(STOPPED);
      return true;
    }
    const camera: QrCameraProps = {
      onCode: (text) => endsRun() && void scan(text),
      onError: () => endsRun() && say(NO_CAMERA),
    };
    sight.change({ camera });
  }

  const begin = () =>
    run(
      async (running) => {
        sight.change(STOPPED);
        sheet.change({ settingsNeeded: false });
        let permission = await cameraAccess.permission();
        // The prompt appears only if the system still allows asking. It may stay open for long, so
        // currentness is tested again before the answer is used.
        if (running.isCurrent() && !permission.granted && permission.canAskAgain) {
          permission = await cameraAccess.requestPermission();
        }
        if (!running.isCurrent()) return;
        if (!permission.granted) {
          sheet.change({ settingsNeeded: !permission.canAskAgain });
          return '尚未获得相机权限；可在设置中授权，也可返回使用手工签到码。';
        }
        startCamera();
        return '请将Zentrova活动票券二维码放入画面；识别后相机会停止。';
      },
      () => NO_CAMERA,
    );

  const scan = (text: string) =>
    run(async ({ signal, isCurrent: lasts }) => {
      // The text is parsed before prepareCheckin is called, so a foreign QR code fails without a
      // request. If either throws, sight stays as endsRun left it, with no preview.
      sight.change({
        preview: await prepareCheckin(context, activityId, parseTicketCredential(text), signal, lasts),
      });
      return '票券已识别，尚未签到。请核对活动、报名人与票种。';
    }, scanFailure);

  const confirm = (preview: CheckinPreview) =>
    run(async ({ signal, isCurrent: lasts }) => {
      try {
        // The flag is set before the host hears of the dispatch and before the request goes out,
        // so any later failure gets the unconfirmed sentence.
        await submitCheckin(context, activityId, preview, signal, lasts, () => {
          sheet.change({ dispatched: true });
          onDispatch();
        });
      } finally {
        // A preview is used up by one attempt, whether it succeeded or failed. The condition keeps
        // an outdated run from clearing what a newer one shows.
        if (lasts()) sight.change(STOPPED);
      }
      // Reached only when submitCheckin returned without throwing, so the host never hears of a
      // doubtful check-in as confirmed.
      onConfirmed();
    });

  function halt(): void {
    stop();
    sight.change(STOPPED);
  }

  function openSettings(): void {
    // The camera is dropped before the app is left for the settings; begin has to be called again
    // and then reads the permission afresh.
    halt();
    links.openAppSettings().catch(() => say('请到系统设置中检查Zentrova相机权限。'));
  }

  const state = { ...useViewState(sheet), ...useViewState(sight) };
  return { ...state, active, busy, message, begin, confirm, halt, openSettings };
}

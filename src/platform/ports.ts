// What the app asks of the phone, one interface per service. The file ending of an implementation
// chooses where it runs: `links.ts` on the phone, `links.web.ts` in a browser, `links.node.ts` in tests.

/**
 * Absent is exactly null. A value that can't be read back refuses; it never reads as absent. A write that refuses
 * leaves the earlier value.
 */
export interface SecureStore {
  read(key: string): Promise<string | null>;
  write(key: string, value: string, access?: 'whenUnlockedThisDeviceOnly'): Promise<void>;
  remove(key: string): Promise<void>;
}

export interface HttpInit {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | Blob;
  signal?: AbortSignal;
  cache?: 'default' | 'no-store';
  credentials?: 'omit' | 'same-origin' | 'include';
  redirect?: 'follow' | 'error';
}

export interface HttpBody {
  getReader(): {
    read(): Promise<{ done: boolean; value?: Uint8Array }>;
    cancel(reason?: unknown): Promise<void>;
  };
}

export interface HttpResponse {
  readonly status: number;
  readonly ok: boolean;
  readonly url: string;
  readonly redirected: boolean;
  readonly headers: { get(name: string): string | null };
  readonly body: HttpBody | null;
  text(): Promise<string>;
  /** The text in short pieces, where making one string of a long reply would freeze the screen. */
  textPieces?(): Promise<string[]>;
  json(): Promise<unknown>;
  arrayBuffer(): Promise<ArrayBuffer>;
}

/**
 * Refuses on transport failure and on abort only; any HTTP status is an answer. A `file:` or `content:` address
 * is answered with the file's bytes, its "content-length" and, where the phone knows it, its "content-type".
 */
export interface Http {
  fetch(url: string, init?: HttpInit): Promise<HttpResponse>;
}

export interface FileInfo {
  exists: boolean;
  isDirectory: boolean;
  size: number;
  /** What the phone takes the file for, if anything. */
  mimeType?: string;
  /** 32 hexadecimal digits in lower case, when asked for. */
  md5?: string;
}

/** Files under `file:` addresses, and picked documents in their place under `content:`. */
export interface Files {
  /** A `file:` address with its final slash. */
  cacheDirectory(): string | null;
  /** A missing file is an answer. The digest is made without holding the file in memory. */
  info(uri: string, options?: { md5?: boolean }): Promise<FileInfo>;
  /** A fresh buffer, which the caller may overwrite. */
  readBytes(uri: string): Promise<Uint8Array<ArrayBuffer>>;
  /** Replaces the whole file with the text in UTF-8. */
  writeText(uri: string, text: string): Promise<void>;
  writeBytes(uri: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  /** The names of the files and directories in a directory. */
  list(directoryUri: string): Promise<string[]>;
  /** A file that is already gone is no failure. */
  remove(uri: string): Promise<void>;
  /** An address under which an `Image` can show the file. */
  displayUri(uri: string): Promise<string>;
}

export interface UploadRequest {
  uri: string;
  url: string;
  method: 'PUT';
  headers: Record<string, string>;
  onProgress(sent: number, total: number): void;
}

export interface Upload {
  /** Any HTTP status is an answer. It refuses for a missing file, a transport failure and after `cancel`. */
  done: Promise<{ status: number }>;
  /** Resolves only when no more bytes leave the phone, so the file may then be sent again. */
  cancel(): Promise<void>;
}

/** Sends a file's bytes as the whole body, under the given headers, without holding them in memory. */
export interface Uploads {
  start(request: UploadRequest): Upload;
}

/** Type and size are what the document's provider claims. */
export interface PickedDocument {
  uri: string;
  name: string;
  mimeType?: string;
  size?: number;
}

export interface DocumentRequest {
  types: readonly string[];
  multiple: boolean;
  /** A copy has a `file:` address and outlasts the app's run; a document in its place has a `content:` one. */
  copyToCache: boolean;
}

export type DocumentPick = { canceled: true } | { canceled: false; files: PickedDocument[] };

/** On Android the app is in the background while a picker is open. */
export interface DocumentPicker {
  pick(request: DocumentRequest): Promise<DocumentPick>;
}

export interface PickedImage {
  uri: string;
  fileName?: string;
  mimeType?: string;
  fileSize?: number;
  width: number;
  height: number;
}

export interface ImageRequest {
  multiple: boolean;
  limit?: number;
  /** Between 0 and 1. At 1 itself, Android would hand over the original, whatever its type. */
  quality: number;
  /** Width to height, for a single picture. */
  cropAspect?: [number, number];
}

export interface ImagePicker {
  requestPermission(): Promise<boolean>;
  /** Copies in the cache directory, or null when the member cancelled. */
  pick(request: ImageRequest): Promise<PickedImage[] | null>;
}

/** Resolves only when all of the content is in the file. A text comes in pieces and is written in UTF-8. */
export type WriteChosenFile = (content: string[] | Uint8Array<ArrayBuffer>) => Promise<void>;

/** Lets the member choose where a file is kept, outside the app. On Android the app is in the background meanwhile. */
export interface SaveDialog {
  isAvailable(): boolean;
  /** Null when the member cancelled. */
  choose(file: { name: string; mimeType: string }): Promise<WriteChosenFile | null>;
}

/** A page as the Base64 text of a PNG, at most 1536 pixels wide and high. */
export interface PdfPageImage {
  width: number;
  height: number;
  image: string;
}

export interface OpenPdf {
  pageCount: number;
  /** Pages count from 0. */
  page(index: number): Promise<PdfPageImage>;
}

/** Draws pages and runs nothing that a document carries. Nothing of the document is written to the disk. */
export interface PdfRenderer {
  /** All of the document is dropped when the signal aborts, which the caller sees to in every outcome. */
  open(base64: string, signal: AbortSignal): Promise<OpenPdf>;
}

export interface PhotoAlbum {
  isAvailable(): boolean;
  /** True only when the picture is there; false when the member cancelled or didn't allow it. */
  savePng(picture: { name: string; bytes: Uint8Array<ArrayBuffer> }): Promise<boolean>;
}

export type SharedContent =
  | { title?: string; message: string; url?: string }
  | { title?: string; fileUri: string; mimeType: string };

export type ShareOutcome = 'shared' | 'dismissed' | 'unknown';

export interface ShareSheet {
  /** For a file it settles when the sheet has closed, so the file may then be removed. */
  share(content: SharedContent): Promise<ShareOutcome>;
}

export interface Clipboard {
  /** Resolves only when the text is there. */
  write(text: string): Promise<void>;
}

/** Keeps the screen out of screenshots and recordings, until every key that asked for it has let go. */
export interface CaptureGuard {
  /** Resolves only when the screen is protected. Each screen that asks has a key of its own. */
  prevent(key: string): Promise<void>;
  allow(key: string): Promise<void>;
}

export interface CameraPermission {
  granted: boolean;
  /** False when only the system's settings can give it. */
  canAskAgain: boolean;
}

/** Both refuse where there is no camera. The system's question makes the app inactive for a moment. */
export interface CameraAccess {
  permission(): Promise<CameraPermission>;
  requestPermission(): Promise<CameraPermission>;
}

/** The back camera runs for as long as its view is drawn. */
export interface QrCameraProps {
  /** Called for every frame that shows a QR code, and for no other kind of code. */
  onCode: (text: string) => void;
  onError: () => void;
}

export type AppState = 'active' | 'inactive' | 'background';

export interface AppLifecycle {
  /** Null until the phone has reported a state. */
  state(): AppState | null;
  onState(listener: (state: AppState) => void): () => void;
  /** Focus of the app's window, apart from its state: a system dialog takes the focus only. */
  onWindowFocus(listener: (focused: boolean) => void): () => void;
  exit(): void;
}

/** The keyboard on the screen. Its upper edge is measured from the top of the window; null while it's hidden. */
export interface Keyboard {
  topEdge(): number | null;
  onChange(listener: (topEdge: number | null) => void): () => void;
  /** Also takes the focus from the field that had it. */
  dismiss(): void;
}

/** The newest listener is asked first; true means handled. Unhandled, the system closes the app. */
export interface BackButton {
  onPress(listener: () => boolean): () => void;
}

export interface Links {
  launchUrl(): Promise<string | null>;
  onUrl(listener: (url: string) => void): () => void;
  canOpen(url: string): Promise<boolean>;
  /** Resolves when another app has taken the address, refuses when nothing can open it. */
  open(url: string): Promise<void>;
  openAppSettings(): Promise<void>;
}

export interface DialogButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
}

export interface DialogRequest {
  title: string;
  message?: string;
  dismissible: boolean;
  buttons: readonly DialogButton[];
}

/** Answers with the index of the pressed button, or null when the dialog was dismissed. */
export interface Dialogs {
  show(dialog: DialogRequest): Promise<number | null>;
}

export type AccessibilitySetting = 'reduceMotion' | 'reduceTransparency' | 'highContrast';

export interface Accessibility {
  get(setting: AccessibilitySetting): Promise<boolean>;
  onChange(setting: AccessibilitySetting, listener: (on: boolean) => void): () => void;
  announce(text: string): void;
}

/** The style of a view that frosts what lies behind it, at a strength from 0 to 100. */
export type FrostedMaterial = (frost: number) => object;

export interface ColourScheme {
  current(): 'light' | 'dark';
  onChange(listener: () => void): () => void;
  override(scheme: 'light' | 'dark'): void;
}

export interface DeviceCrypto {
  digest(algorithm: 'SHA-1' | 'SHA-256', data: Uint8Array): Promise<Uint8Array>;
  /** A lower-case version-4 UUID from the secure source. */
  randomUuid(): string;
  randomBytes(count: number): Uint8Array;
}

export interface Clock {
  now(): number;
  setTimeout(callback: () => void, ms: number): unknown;
  clearTimeout(handle: unknown): void;
}

export interface PushChannel {
  id: string;
  name: string;
  description?: string;
  importance: 'high' | 'default';
  vibration?: number[];
}

export interface Push {
  isPhysicalDevice(): boolean;
  setForegroundPresentation(policy: { banner: boolean; list: boolean; badge: boolean; sound: boolean }): void;
  setChannels(channels: readonly PushChannel[]): Promise<void>;
  permission(): Promise<boolean>;
  requestPermission(): Promise<boolean>;
  projectId(): string;
  /** The push service has one token for each id that a phone goes by; without one it's that of the installation. */
  token(projectId: string, phoneId?: string): Promise<{ provider: string; token: string }>;
  /** Nothing that is sent to the phone's present token arrives any more. Refuses without a connection. */
  invalidateToken(): Promise<void>;
  launchTap(): Promise<Record<string, unknown> | null>;
  clearLaunchTap(): void;
  onTap(listener: (data: Record<string, unknown>) => void): () => void;
}

/** The app's own native modules, looked up by name at each use; null where the build has none. */
export interface NativeModules {
  find(name: string): Record<string, unknown> | null;
  onEvent(name: string, listener: (payload: unknown) => void): () => void;
}

/** What a build says of itself. The shipped one is "android" and has none of the modes. */
export interface BuildModes {
  platform: 'android' | 'ios';
  appEnvironment?: string;
  diamondMode?: string;
  walletMode?: string;
}

/** Which of the paths that this build keeps shut are open: none, but in a test or on the stage. */
export interface ShutPaths {
  isOpen(flag: string): boolean;
  modes(): BuildModes;
}

export type StoreProductType = 'in-app' | 'subs';

export interface StoreProduct {
  id: string;
  title: string;
  displayName?: string | null;
  /** The price as the store writes it for this member. */
  displayPrice: string;
  price?: number | null;
  currency: string;
  platform?: string;
  type?: string;
  /** The App Store's kind of product, such as "consumable". */
  typeIOS?: string;
}

/** A purchase, or a transaction that isn't finished yet, as the store reports it. */
export interface StoreTransaction {
  id: string;
  productId: string;
  /** What the server verifies: on the App Store, the signed transaction. */
  purchaseToken?: string | null;
  transactionId?: string | number | null;
  appAccountToken?: string | null;
  obfuscatedAccountIdAndroid?: string | null;
  environmentIOS?: string | null;
  revocationDateIOS?: number | null;
  revocationReasonIOS?: string | null;
  revoked?: boolean;
}

export interface StoreOrder {
  productId: string;
  type: StoreProductType;
  appAccountToken?: string;
  obfuscatedAccountId?: string;
}

export interface StoreListener {
  onConnection(connected: boolean): void;
  onPurchase(transaction: StoreTransaction): void;
  /** The error's `code` tells why, such as "user-cancelled". */
  onPurchaseError(error: unknown): void;
  onError(error: unknown): void;
}

/** In-app purchases. The store reports a transaction again and again until the app finishes it. */
export interface AppStore {
  /** Connects until the returned function is called. */
  connect(listener: StoreListener): () => void;
  products(ids: string[], type: StoreProductType): Promise<StoreProduct[]>;
  /** Opens the store's sheet; how it ends is told to the listener. It never finishes a transaction. */
  request(order: StoreOrder): Promise<void>;
  finish(transaction: StoreTransaction, consumable: boolean): Promise<void>;
  available(includeInactive?: boolean): Promise<StoreTransaction[]>;
  unfinished(): Promise<StoreTransaction[]>;
}

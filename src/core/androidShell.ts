/** A folder of the shell's own: what lies in the cache may vanish at any time. */
export type ShellFolder = "cache" | "data";

/** Ends a subscription. */
export interface ShellHandle {
  remove(): Promise<unknown>;
}

export interface ShellDownload {
  address: string;
  /** Absolute address of the file that receives the download. */
  target: string;
  connectTimeoutMs: number;
  readTimeoutMs: number;
  headers?: Record<string, string>;
  reportProgress: boolean;
}

export interface ShellDownloadReport {
  kind: string;
  address: string;
  bytes?: number | null;
  contentLength?: number | null;
}

/** What the Android shell offers to the page. Every call fails with what went wrong. */
export interface AndroidShell {
  isNative: boolean;
  platform: string;
  app: {
    getInfo(): Promise<{ id?: string; version?: string; build?: string }>;
    /** Calls back each time the app returns to the foreground. */
    onForeground(callback: () => void): Promise<ShellHandle>;
  };
  files: {
    /** With the folders above it. */
    makeFolder(folder: ShellFolder, path: string): Promise<unknown>;
    delete(folder: ShellFolder, path: string): Promise<unknown>;
    getAddress(folder: ShellFolder, path: string): Promise<string>;
    readText(folder: ShellFolder, path: string): Promise<string | null | undefined>;
  };
  transfer: {
    download(download: ShellDownload): Promise<{ path?: string | null }>;
    onProgress(callback: (report: ShellDownloadReport) => void): Promise<ShellHandle>;
  };
  opener: {
    /** Hands a local file to the system; does not wait for what the user does with it. */
    open(path: string, type: string): Promise<unknown>;
  };
}

declare global {
  interface Window {
    velmoraAndroid?: AndroidShell;
  }
}

/** The Android shell that hosts the page, or null anywhere else. */
export function androidShell(): AndroidShell | null {
  const shell = window.velmoraAndroid;
  return shell?.isNative && shell.platform === "android" ? shell : null;
}

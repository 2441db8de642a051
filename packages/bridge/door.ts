/**
 * The page's one way to the main process, handed by the shell to the bridge script and to nothing else.
 * Values cross by copy; dates, bytes and absent fields arrive as they were.
 */
export interface Door {
  /** Sends one request and settles with the handler's reply or failure. */
  invoke(channel: string, payload?: unknown): Promise<unknown>;
  /** Calls the listener with the values of each event pushed on the channel. */
  on(channel: string, listener: Listener): void;
  /** Removes a listener; nothing happens when it is not registered. */
  off(channel: string, listener: Listener): void;
  /** Set when the program runs as a package of the Microsoft Store. */
  readonly microsoftStore?: boolean;
  /** The local paths of files that the user dropped or picked, each or the empty string. */
  pathsForFiles(files: readonly File[]): string[];
}

export type Listener = (...values: never[]) => void;

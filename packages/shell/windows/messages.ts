import type { Scheme } from './appearance.ts';

/** What a page's door says to the main process. */
export type FromPage =
  readonly ['request', id: number, channel: string, input: unknown] | readonly ['notice', notice: PageNotice];

export type EditCommand = 'cut' | 'copy' | 'paste' | 'selectAll';

export type PageNotice =
  /** The page wanted to go to another address, and stays where it is. */
  | { kind: 'leave'; url: string }
  | { kind: 'reload' }
  | { kind: 'focus' }
  /** The user has chosen this for the text that has the focus. */
  | { kind: 'edit'; command: EditCommand }
  | { kind: 'visible'; visible: boolean }
  /** The page has chosen the light or the dark colours. */
  | { kind: 'scheme'; scheme: Scheme }
  /** Files are being dragged in or picked: their paths may be asked for until the page says otherwise. */
  | { kind: 'files'; expected: boolean };

/** What the main process says to a page's door. */
export type ToPage =
  /** `blobs` has the paths at which the page fetches the pieces of the fields that are Blobs. */
  | readonly ['reply', id: number, value: unknown, blobs?: Readonly<Record<string, readonly string[]>>]
  | readonly ['failure', id: number, failure: Failure]
  | readonly ['event', channel: string, values: readonly unknown[]]
  /** Whether another window lies over this one, which then takes no input. */
  | readonly ['covered', isCovered: boolean];

export interface Failure {
  name: string;
  message: string;
  code?: string | number;
}

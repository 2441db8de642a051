import { createRequire } from 'node:module';
import { messageOf } from '../../errors/messageOf.ts';

/** What macOS lets a signed program do with its drives. A drive's domain has the drive's id. */
export interface FileProviderModule {
  /** Empty when the program is not signed for one. */
  appGroup(): string;
  /** The folder that the program shares with its extension, or empty. */
  groupContainerPath(group: string): string;
  /** Fails with "NSFileProviderErrorDomain" and a code. */
  addDomain(id: string, displayName: string): Promise<void>;
  listDomains(): Promise<{ id: string; userEnabled: boolean }[]>;
  /** The folder that Finder shows, or empty. */
  userVisibleURL(id: string): Promise<string>;
  signal(id: string): Promise<void>;
  reimport?(id: string): Promise<void>;
  /** Answers where changes were kept that are not on S3, or nothing. */
  removeDomain(id: string, preserve: boolean): Promise<string | undefined>;
}

export function loadFileProviderModule(path: string): FileProviderModule | undefined {
  try {
    return createRequire(import.meta.url)(path) as FileProviderModule;
  } catch (error) {
    console.warn('[nativeDrive] File Provider module failed to load', messageOf(error));
    return undefined;
  }
}

export const translocated =
  'macOS is running Corvane from a temporary copy (it was opened where it was downloaded). Move Corvane to your Applications folder, open it from there, and try again.';

const explanations: [codes: number[], text: string][] = [
  [[-2002], translocated],
  [
    [-2001, -2014],
    "macOS can't find Corvane's Finder extension. Move Corvane to your Applications folder, open it once from there, and try again.",
  ],
  [
    [-2003, -2004],
    "Another version of Corvane's Finder extension is registered. Quit every copy of Corvane, open the one in Applications, and try again.",
  ],
  [
    [-2011],
    'The drive is turned off in System Settings → General → Login Items & Extensions → File Providers. Turn on Corvane there.',
  ],
];

/** What the user can do about a failure, or the failure itself. */
export function explainFileProviderError(error: unknown): unknown {
  const code = Number(/NSFileProviderErrorDomain .*?(-\d+)/.exec(messageOf(error))?.[1]);
  const text = explanations.find(([codes]) => codes.includes(code))?.[1];
  return text ? new Error(text, { cause: error }) : error;
}

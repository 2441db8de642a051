import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';
import { deepLinkRequests } from './deepLinks.ts';
import { diagnosticsRequests } from './diagnostics.ts';
import { updateRequests } from './updates.ts';

/** Who may reach a bucket, the texts of objects, or what was entered in an open dialog. */
export type EditedKind = 'permissions' | 'texts' | 'forms';

export type SavedTextFile = { success: true; filePath: string } | (Failure & { canceled?: true });

/** What the window asks of the program itself. */
export const programRequests = {
  getAppVersion: ask<string>('app:getVersion', 'reads'),
  /** Opens a web address outside the program. */
  openExternalLink: request<string, Done>('openExternalLink', 'reads'),
  /** Tells what the window holds unsaved edits of, which would be lost with it. */
  tellOfUnsavedEdits: request<readonly EditedKind[], void>('tellOfUnsavedEdits', 'reads'),
  /** Saves a text where the user chooses; the name is what is proposed. */
  saveTextFile: request<{ name: string; text: string }, SavedTextFile>('saveTextFile', 'reads'),
  writeClipboardText: request<string, void>('mirelo:write-clipboard-text', 'reads'),
};

export const appRequests = {
  ...programRequests,
  ...deepLinkRequests,
  ...updateRequests,
  ...diagnosticsRequests,
};

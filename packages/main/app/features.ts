import { programRequests } from '@corvane/bridge/app/requests.ts';
import { registerHandlers } from '../bridge.ts';
import { registerConnections } from '../connections/index.ts';
import { openExternalLink } from './externalLinks.ts';
import { registerLogout } from './logout.ts';
import type { Program } from './program.ts';
import { refuseUnbuilt } from './refuseUnbuilt.ts';
import { recordVersion } from './versionRecord.ts';
import { writeClipboardText } from './writeClipboardText.ts';

/** The features in the order in which they are made ready. */
const features: readonly { name: string; register(program: Program): void }[] = [
  { name: 'Version record', register: ({ shell }) => recordVersion(shell) },
  {
    name: 'Program',
    register: ({ shell }) =>
      registerHandlers(
        shell.requests,
        programRequests,
      )({
        getAppVersion: () => shell.version,
        openExternalLink: (address) => openExternalLink(shell.system, address),
        writeClipboardText: (text) => writeClipboardText(shell.clipboard, text),
      }),
  },
  { name: 'Connections', register: ({ shell, session }) => registerConnections(shell.requests, session) },
  { name: 'Logout', register: registerLogout },
];

/** Makes every feature ready. One that fails is logged and left out: its requests then say so. */
export function registerFeatures(program: Program): void {
  for (const { name, register } of features) {
    try {
      register(program);
    } catch (error) {
      program.shell.log.error(`[App] ${name} could not be made ready:`, error);
    }
  }
  refuseUnbuilt(program.shell.requests);
}

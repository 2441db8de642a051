import { keepOnDevice } from '../../web-storage/deviceStorage.ts';
import { compatibleProviderPresets } from './providerPresets.ts';

/** The entry of web storage that keeps them. */
export const providerHintsEntry = 'corvane.compatibleProviderHints.v1';
const mostEndpoints = 50;

/** The preset with which the user connected to the endpoint, when only that tells what server is behind it. */
export function readProviderHint(endpoint: string | undefined): string | undefined {
  const hint = endpoint && readHints()[endpoint];
  return compatibleProviderPresets.find(({ id }) => id === hint)?.id;
}

/** Keeps the preset for the endpoint, or forgets it when there is none. The endpoints that came last are kept. */
export function writeProviderHint(endpoint: string, presetId: string | undefined): void {
  const hints = { ...readHints(), [endpoint]: presetId };
  const kept = Object.entries(hints)
    .filter(([, hint]) => hint !== undefined)
    .slice(-mostEndpoints);
  keepOnDevice(providerHintsEntry, JSON.stringify(Object.fromEntries(kept)));
}

function readHints(): Record<string, unknown> {
  try {
    return JSON.parse(localStorage.getItem(providerHintsEntry) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

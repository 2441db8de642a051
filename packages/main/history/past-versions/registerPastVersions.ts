import type { RequestRegistry } from '@corvane/shell';
import type { HistoryServices } from '../services.ts';

/** Answers the window's requests for single past versions of an object. */
export function registerPastVersions(_requests: RequestRegistry, _services: HistoryServices): void {}

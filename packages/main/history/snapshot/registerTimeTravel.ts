import type { RequestRegistry } from '@corvane/shell';
import type { HistoryServices } from '../services.ts';

/** Answers the window's requests to see a bucket as it was. */
export function registerTimeTravel(_requests: RequestRegistry, _services: HistoryServices): void {}

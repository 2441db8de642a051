import type { RequestRegistry } from '@corvane/shell';
import type { HistoryServices } from '../services.ts';

/** Answers the window's requests to bring a bucket back to an earlier moment. */
export function registerRestore(_requests: RequestRegistry, _services: HistoryServices): void {}

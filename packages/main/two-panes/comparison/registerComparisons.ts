import type { RequestRegistry } from '@corvane/shell';
import type { TwoPaneServices } from '../registerTwoPanes.ts';

/** Answers the window's requests to compare two places. */
export function registerComparisons(_requests: RequestRegistry, _services: TwoPaneServices): void {}

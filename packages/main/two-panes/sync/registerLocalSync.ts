import type { RequestRegistry } from '@corvane/shell';
import type { TwoPaneServices } from '../registerTwoPanes.ts';

/** Answers the window's requests to run a reviewed plan. */
export function registerLocalSync(_requests: RequestRegistry, _services: TwoPaneServices): void {}

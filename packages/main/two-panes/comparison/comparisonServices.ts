import type { TwoPaneServices } from '../registerTwoPanes.ts';

/** What comparisons take of the program. */
export type ComparisonServices = Pick<TwoPaneServices, 'clients' | 'identity' | 'plans' | 'folders'>;

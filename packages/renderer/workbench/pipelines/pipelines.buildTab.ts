import { lazy } from 'react';
import type { BuildTab } from '../../window/index.ts';

/** What can happen to each new object of a bucket. */
export const pipelines: BuildTab = {
  section: 'pipelines',
  component: lazy(async () => ({ default: (await import('./PipelinesTab.tsx')).PipelinesTab })),
};

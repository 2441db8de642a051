import { lazy } from 'react';
import type { BuildTab } from '../../window/index.ts';

/** What can happen to each new object of a bucket. */
export const pipelines: BuildTab = {
  section: 'pipelines',
  panels: ['pipeline-view', 'test-fire', 'pipeline-templates'],
  component: lazy(async () => ({ default: (await import('./PipelinesTab.tsx')).PipelinesTab })),
};

import { lazy } from 'react';
import type { BuildTab } from '../window/index.ts';

/** Sites of local folders, behind CloudFront. */
export const publish: BuildTab = {
  section: 'publish',
  component: lazy(async () => ({ default: (await import('./PublishTab.tsx')).PublishTab })),
};

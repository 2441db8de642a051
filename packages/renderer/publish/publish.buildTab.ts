import { lazy } from 'react';
import type { BuildTab } from '../window/index.ts';

/** Sites of local folders, behind CloudFront. */
export const publish: BuildTab = {
  section: 'publish',
  panels: [
    'deploy-environments',
    'site-deploy',
    'incremental-deploy',
    'cache-visualizer',
    'cache-miss',
    'signed-delivery',
    'edge-functions',
  ],
  component: lazy(async () => ({ default: (await import('./PublishTab.tsx')).PublishTab })),
};

import { lazy } from 'react';
import type { BuildTab } from '../../window/index.ts';

/** What finds texts and pictures by what they are about. */
export const retrieval: BuildTab = {
  section: 'retrieval',
  component: lazy(async () => ({ default: (await import('./RetrievalTab.tsx')).RetrievalTab })),
};

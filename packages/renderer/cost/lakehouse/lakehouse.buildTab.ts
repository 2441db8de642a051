import { lazy } from 'react';
import type { BuildTab } from '../../window/index.ts';

/** Tables: those of table buckets, and those over the files of a folder. */
export const lakehouse: BuildTab = {
  section: 'lakehouse',
  component: lazy(async () => ({ default: (await import('./LakehouseTab.tsx')).LakehouseTab })),
};

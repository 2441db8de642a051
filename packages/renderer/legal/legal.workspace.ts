/*
 * Offers the legal texts as a workspace, loaded when first drawn.
 */
import { lazy } from 'react';
import type { Workspace } from '../window/index.ts';

export const legal: Workspace = {
  mode: 'legal',
  component: lazy(async () => ({ default: (await import('./LegalWorkspace.tsx')).LegalWorkspace })),
};

/*
 * React's lazy expects a default export, so the named DocsWorkspace is wrapped as one.
 */
import { lazy } from 'react';
import type { Workspace } from '../window/index.ts';

export const docs: Workspace = {
  mode: 'docs',
  component: lazy(async () => ({ default: (await import('./DocsWorkspace.tsx')).DocsWorkspace })),
};

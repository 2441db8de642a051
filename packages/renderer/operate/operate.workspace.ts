/*
 * Loads the Operate workspace's component only when it is first rendered.
 */
import { lazy } from 'react';
import type { Workspace } from '../window/index.ts';

export const operate: Workspace = {
  mode: 'operate',
  component: lazy(async () => ({ default: (await import('./OperateWorkspace.tsx')).OperateWorkspace })),
};

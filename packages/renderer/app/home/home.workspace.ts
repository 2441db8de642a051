/*
 * Ties the window's 'home' mode to the component that renders it.
 */
import type { Workspace } from '../../window/index.ts';
import { HomeWorkspace } from './HomeWorkspace.tsx';

export const home: Workspace = { mode: 'home', component: HomeWorkspace };

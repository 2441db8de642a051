/*
 * Ties the mode `browse` to the component that draws it.
 */
import type { Workspace } from '../../window/index.ts';
import { BrowseWorkspace } from './BrowseWorkspace.tsx';

export const browse: Workspace = { mode: 'browse', component: BrowseWorkspace };

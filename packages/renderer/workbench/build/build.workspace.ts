import type { Workspace } from '../../window/index.ts';
import { PowerhouseWorkbench } from './PowerhouseWorkbench.tsx';

/** Its tabs are loaded when they are first shown. It is there before, to hear what it is asked to show. */
export const build: Workspace = { mode: 'build', component: PowerhouseWorkbench };

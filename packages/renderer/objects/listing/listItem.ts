export type { ObjectListItem } from '../../window/index.ts';

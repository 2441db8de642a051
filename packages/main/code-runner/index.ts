export { fixPath } from './fixPath.ts';

export { registerTwoPanes } from './registerTwoPanes.ts';

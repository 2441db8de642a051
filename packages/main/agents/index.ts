export { registerAgents } from './registerAgents.ts';

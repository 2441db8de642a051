export { nameProfiles } from './nameProfiles.ts';
export { RetainedFailures } from './RetainedFailures.tsx';

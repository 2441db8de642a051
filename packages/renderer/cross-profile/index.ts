export { nameProfiles, type Route } from './nameProfiles.ts';
export { RetainedFailures } from './RetainedFailures.tsx';

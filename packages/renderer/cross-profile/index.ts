export { RetainedFailures } from './RetainedFailures.tsx';

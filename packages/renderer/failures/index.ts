export { adviceOn } from './adviceOn.ts';
export { FailureState } from './FailureState.tsx';

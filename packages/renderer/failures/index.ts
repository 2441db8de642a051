export { adviceFor } from './adviceFor.ts';
export { FailureState } from './FailureState.tsx';

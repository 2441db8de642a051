export { adviceFor } from './adviceFor.ts';
export { explainFailure } from './explainFailure.ts';
export { FailureState } from './FailureState.tsx';
export { problemOf } from './problemOf.ts';
export { reasonOf } from './reasonOf.ts';

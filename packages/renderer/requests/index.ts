export { countRun, useRunCount } from './countedRuns.ts';
export { type Obstacle, obstacleOf } from './obstacleOf.ts';
export { ReviewDeclined, useChange } from './useChange.ts';
export { dataOf, type ReadOptions, useRead } from './useRead.ts';
export { useSingleFlight } from './useSingleFlight.ts';

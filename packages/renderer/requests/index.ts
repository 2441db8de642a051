export { type Obstacle, obstacleOf } from './obstacleOf.ts';
export { useChange } from './useChange.ts';
export { useRead } from './useRead.ts';

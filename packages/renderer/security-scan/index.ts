export { nameCadence } from './schedule/ScanSchedule.tsx';
export { ScheduleOutcome } from './schedule/ScheduleOutcome.tsx';
export { useScheduleChange, useSchedules } from './schedule/useSchedule.ts';

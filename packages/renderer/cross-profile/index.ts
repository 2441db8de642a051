export { NumberField } from './NumberField.tsx';
export { nameProfiles } from './nameProfiles.ts';
export { OptionCard } from './OptionCard.tsx';
export { RetainedFailures } from './RetainedFailures.tsx';

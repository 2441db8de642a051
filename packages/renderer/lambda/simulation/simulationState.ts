import { buildSimulatedPayload, type PayloadPreset } from '../events/simulatedPayload.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';

/** What the user tries a handler with. It stays while the builder is open. */
export interface SimulationState {
  preset: PayloadPreset;
  key: string;
  eventType: string;
  payload: string;
  /** Whether the handler reads the object at AWS instead of a made-up one. */
  usesRealObject: boolean;
}

type EventChoice = Pick<SimulationState, 'preset' | 'key' | 'eventType'>;

/** The event as JSON, as the choices have it. */
export function payloadOf({ bucketName, region }: LambdaBuilderForm, choice: EventChoice): string {
  return JSON.stringify(buildSimulatedPayload({ bucketName, region, ...choice }), null, 2);
}

/** What a simulation begins with: an object for which the trigger is. */
export function newSimulation(form: LambdaBuilderForm): SimulationState {
  const choice: EventChoice = {
    preset: 'single',
    key: `${form.prefix || 'uploads/'}sample${form.suffix || '.jpg'}`,
    eventType: form.eventTypes[0] ?? 's3:ObjectCreated:*',
  };
  return { ...choice, payload: payloadOf(form, choice), usesRealObject: false };
}

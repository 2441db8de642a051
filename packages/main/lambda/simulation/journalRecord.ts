import type { SimulatedWrite, SimulationResult } from '@corvane/bridge/lambda/simulation.ts';

/** An object that a handler finds in the bucket. */
export interface ObjectFixture {
  bucket: string;
  key: string;
  bodyBase64: string;
  contentType: string | undefined;
  metadata: Record<string, string>;
  eTag: string | undefined;
  /** As ISO text. */
  lastModified?: string | undefined;
}

/** What a simulation tells, each on a line of its journal. What the handler prints comes another way, and is none of it. */
export type JournalRecord =
  { log: string } | { write: SimulatedWrite } | { end: Omit<SimulationResult, 'logs' | 'writes'> };

/** The files in the folder of a simulation, beside the handler's. */
export const projectFiles = {
  payload: 'payload.json',
  fixtures: 'fixtures.json',
  environment: 'environment.json',
  journal: 'journal.jsonl',
  /** What a handler finds as "/tmp". */
  temporary: 'tmp',
};

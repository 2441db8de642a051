/** An object at AWS that a handler is tried out with. */
export interface RealObject {
  bucketName: string;
  key: string;
  region: string;
}

export interface SimulationRequest {
  runtime: string;
  code: string;
  /** The event that the handler gets. */
  payload: unknown;
  /** In milliseconds; 5,000 unless given, and 30,000 at most. */
  timeoutMs?: number | undefined;
  environment?: Record<string, string> | undefined;
  realObject?: RealObject | undefined;
}

/** A call that would have changed something at AWS. */
export interface SimulatedWrite {
  /** Such as "s3". */
  service: string;
  /** As the handler's language calls it: "PutObject" or "put_object". */
  operation: string;
  /** What was to be written, with the length of long contents in their place. */
  params: unknown;
}

/** How a handler has fared that was run on this computer. */
export interface SimulationResult {
  success: boolean;
  /** What it has returned. */
  result?: unknown;
  logs: string[];
  /** Unless it never began. */
  writes?: SimulatedWrite[];
  error?: string;
  stack?: string;
  timedOut?: boolean;
  durationMs: number;
}

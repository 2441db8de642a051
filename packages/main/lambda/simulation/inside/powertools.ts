/** Stand-ins for the Powertools: the log is the handler's own, and nothing is traced or measured. */
export const powertoolsModules: Record<string, object> = {
  logger: {
    Logger: class {
      addContext(): void {}
      appendKeys(): void {}
      /**
       * The console method is looked up at each call, so the lines reach the journal through the
       * console that main.ts has replaced.
       */
      debug = (message: unknown, data: unknown = '') => console.log(message, data);
      info = (message: unknown, data: unknown = '') => console.info(message, data);
      warn = (message: unknown, data: unknown = '') => console.warn(message, data);
      error = (message: unknown, data: unknown = '') => console.error(message, data);
    },
  },
  tracer: {
    Tracer: class {
      captureAWSv3Client = <Client>(client: Client) => client;
      /**
       * All callers share one subsegment, which is fine as it holds no state.
       */
      getSegment = () => ({ addNewSubsegment: () => subsegment });
      setSegment(): void {}
      putAnnotation(): void {}
      putMetadata(): void {}
    },
  },
  metrics: {
    Metrics: class {
      /**
       * addMetric('orders', 'Count', 2) logs "[metric] orders=2 Count".
       */
      addMetric = (name: string, unit: string, value: number) =>
        console.log(`[metric] ${name}=${value} ${unit}`);
      addDimension(): void {}
      publishStoredMetrics = () => console.log('[metric] publish');
    },
    MetricUnit: new Proxy({}, { get: (_, name) => name }),
  },
};

/**
 * Declared after its use above, which works because it is only read once getSegment's result is
 * called.
 */
const subsegment = { close() {}, addError() {}, addAnnotation() {}, addMetadata() {} };

import type { Architecture } from '@corvane/bridge/lambda/deployParams.ts';

export interface PackageInput {
  /** Such as "nodejs24.x" or "python3.14". */
  runtime: string;
  architecture?: Architecture | undefined;
  code: string;
  /** A package.json, or a dependency on each line. */
  nodeDependencies?: string | undefined;
  pythonRequirements?: string | undefined;
  /** Whether the function gets the layer that has the Powertools. */
  powertoolsLayer?: boolean | undefined;
  /** The Python that runs pip. */
  pythonPath?: string | undefined;
  /** Whether events come through EventBridge or a queue. */
  eventAdapter?: boolean | undefined;
  onProgress?: ((text: string) => void) | undefined;
  signal?: AbortSignal | undefined;
}

/** Where a package is put together. */
export interface Workplace {
  /** For what is only needed meanwhile. */
  folder: string;
  /** All that comes into the archive. */
  content: string;
}

/** A handler whose packages are installed. */
export interface PreparedHandler {
  source: string;
  installedDependencies: string[];
  /** Those that AWS has there already. */
  skippedDependencies: string[];
  /** Those that wanted to run something when they were installed. */
  withScripts?: string[];
}

/*
 * Holds a few fetched packages in memory and gives out a small reference in place of the bytes.
 * The reference is later turned back into the package, provided that it has not expired, and that
 * the function name and checksum match those stored with it. Reading a package does not remove it,
 * so one reference serves several deploys until it expires or newer packages push it out.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { DeployParams, PackageReference } from '@corvane/bridge/lambda/deployParams.ts';

const PACKAGE_TTL_MS = 30 * 60_000;
const MAX_STASHED_PACKAGES = 3;

interface StashedPackage {
  zip: Buffer;
  sha256: string;
  functionName: string;
  /** In milliseconds. */
  expires: number;
}

/** Keeps packages that were fetched from AWS and go back there unchanged, so that the window need not carry them. */
export class PackageStash {
  readonly #packages = new Map<string, StashedPackage>();

  stashRedeployPackage(functionName: string, zip: Buffer): PackageReference {
    const now = Date.now();
    // Expired packages go first, so that they do not cost a live one its place.
    for (const [id, { expires }] of this.#packages) if (expires < now) this.#packages.delete(id);
    // A Map lists its keys in order of insertion, so the first is the oldest. The loop ends at
    // two, which leaves room for the one added below.
    while (this.#packages.size >= MAX_STASHED_PACKAGES) {
      this.#packages.delete(this.#packages.keys().next().value!);
    }
    const id = randomUUID();
    const sha256 = createHash('sha256').update(zip).digest('hex');
    this.#packages.set(id, { zip, sha256, functionName, expires: now + PACKAGE_TTL_MS });
    return { id, sha256 };
  }

  resolveRedeployPackage({ id, sha256 }: PackageReference, functionName: string): Buffer {
    const found = this.#packages.get(id);
    if (!found || found.expires < Date.now()) {
      throw new Error(
        `The downloaded package for ${functionName} is no longer available. Click Redeploy on the function again.`,
      );
    }
    if (found.functionName !== functionName || found.sha256 !== sha256) {
      throw new Error(
        `The redeploy package was downloaded for ${found.functionName}, not ${functionName}. Click Redeploy on the function again.`,
      );
    }
    return found.zip;
  }

  /** Settings that name such a package, with the package itself. */
  withResolvedRedeployPackage<Params extends DeployParams>(params: Params): Params {
    // Settings without such a reference come back as the same object, not as a copy.
    if (!params.redeployPackage) return params;
    const zip = this.resolveRedeployPackage(params.redeployPackage, params.functionName);
    return { ...params, codeZipBase64: zip.toString('base64') };
  }
}

/*
 * Maps the method names of the protocol to calls of the engine. A typical entry checks its params,
 * turns the component's ids into paths, awaits the engine, and gives items back under the names
 * that the component knows. Moves and deletions are passed on to the names only after the engine
 * has succeeded, so a failed call leaves the naming as it was. What an entry throws travels
 * through answerCall to the connection, which turns it into an error answer.
 */
import type { NativeDriveEngine } from '../engine/driveEngine.ts';
import { DriveError } from '../engine/driveError.ts';
import type { OnProgress } from '../engine/sending.ts';
import type { DriveItem } from '../items/item.ts';
import type { ItemNames } from './itemNames.ts';
import { eTagIn, kindOf, nameIn, optionalText, type Params, textOf } from './params.ts';

/** A request of a component for its drive. */
export interface Call {
  engine: NativeDriveEngine;
  driveId: string;
  names: ItemNames;
  params: Params;
  onProgress?: OnProgress | undefined;
}

/**
 * An entry may answer at once or with a promise; answerCall awaits either.
 */
type Method = (call: Call) => object | Promise<object>;

const itemOf = <Item extends DriveItem>({ names }: Call, item: Item): Item => names.items([item])[0]!;
/**
 * A missing id is refused with BAD_REQUEST before toPath is asked.
 */
const pathIn = ({ names, params }: Call, name: string) => names.toPath(textOf(params, name));

const methods: Record<string, Method> = {
  'drive.anchor': ({ engine, driveId, names }) => ({ anchor: names.anchor(engine.currentAnchor(driveId)) }),
  'drive.status'({ engine, driveId, names }) {
    // Called for what it throws: ok is sent only when it returns.
    engine.checkIdentity(driveId);
    return { ok: true, anchor: names.anchor(engine.currentAnchor(driveId)) };
  },
  'drive.stat': async (call) => itemOf(call, await call.engine.stat(call.driveId, pathIn(call, 'id'))),
  async 'drive.child'(call) {
    const { engine, driveId, params } = call;
    const child = { kind: kindOf(params), parentId: pathIn(call, 'parentId'), name: nameIn(params) };
    return itemOf(call, await engine.child(driveId, child));
  },
  async 'drive.list'(call) {
    const { engine, driveId, names, params } = call;
    const containerId = pathIn(call, 'containerId');
    const page = await engine.list(driveId, containerId, optionalText(params, 'cursor'));
    // Only the items are renamed; the other fields of the page go out as the engine gave them.
    return { ...page, items: names.items(page.items) };
  },
  async 'drive.fetch'(call) {
    const { engine, driveId, params } = call;
    const file = { id: pathIn(call, 'id'), expectedEtag: eTagIn(params, 'expectedEtag') };
    const { path, item } = await engine.fetch(driveId, file);
    return { path, item: itemOf(call, item) };
  },
  async 'drive.fetchRange'(call) {
    const { engine, driveId, params } = call;
    const id = pathIn(call, 'id');
    // Required here, unlike in drive.fetch, where a missing eTag is passed on as null.
    const expectedEtag = textOf(params, 'expectedEtag', 256);
    const [offset, length] = [Number(params.offset), Number(params.length)];
    return await engine.fetchRange(driveId, { id, expectedEtag, offset, length });
  },
  async 'drive.release'({ engine, driveId, params }) {
    await engine.discardStaged(driveId, textOf(params, 'path'));
    return {};
  },
  async 'drive.create'(call) {
    const { engine, driveId, params, onProgress } = call;
    const child = { kind: kindOf(params), parentId: pathIn(call, 'parentId'), name: nameIn(params) };
    // Null when it was not sent; whether that is acceptable is left to the engine.
    const sourcePath = optionalText(params, 'sourcePath');
    return { item: itemOf(call, await engine.create(driveId, { ...child, sourcePath, onProgress })) };
  },
  async 'drive.write'(call) {
    const { engine, driveId, params, onProgress } = call;
    const { item, conflictCopy } = await engine.write(driveId, {
      id: pathIn(call, 'id'),
      sourcePath: textOf(params, 'sourcePath'),
      baseEtag: eTagIn(params, 'baseEtag'),
      keepBoth: params.keepBoth === true,
      onProgress,
    });
    // Without a conflict copy the field is left out altogether, so its presence alone tells the
    // component that there is one.
    return {
      item: itemOf(call, item),
      ...(conflictCopy && { conflictCopy: itemOf(call, conflictCopy) }),
    };
  },
  async 'drive.move'(call) {
    const { engine, driveId, names, params } = call;
    const id = pathIn(call, 'id');
    const place = { parentId: pathIn(call, 'parentId'), name: nameIn(params) };
    const moved = await engine.move(driveId, { id, ...place, baseEtag: eTagIn(params, 'baseEtag') });
    // Has to come after the engine's move and before itemOf. With stable names, a folder moved
    // from one path to another keeps its identifier only if the new path is tied to it before the
    // item is named.
    names.moved(id, moved.id);
    return itemOf(call, moved);
  },
  async 'drive.delete'(call) {
    const { engine, driveId, names, params } = call;
    const id = pathIn(call, 'id');
    const baseEtag = eTagIn(params, 'baseEtag');
    // Only a real true asks for a recursive deletion; the text "true" or the number 1 is passed on
    // as false.
    await engine.delete(driveId, { id, baseEtag, recursive: params.recursive === true });
    names.deleted(id);
    return {};
  },
  'drive.changes': ({ engine, driveId, names, params }) =>
    names.changes(textOf(params, 'anchor', 160), (anchor) => engine.changes(driveId, anchor)),
  'drive.subscribe': ({ engine, driveId, names }) => ({
    anchor: names.anchor(engine.currentAnchor(driveId)),
  }),
};

export async function answerCall(method: string, call: Call): Promise<object> {
  // The own-property check keeps inherited names such as constructor from being taken for methods.
  const answer = Object.hasOwn(methods, method) && methods[method];
  if (!answer) throw new DriveError('BAD_REQUEST', `Unknown method ${method.slice(0, 64)}.`);
  return await answer(call);
}

import type { AssetLike } from "../model/records.ts";

/** What assets were decoded into. Costumes and sounds that share an asset share it, as long as one of them needs it. */
export class Decoded<Result extends object> {
  readonly #underWay = new WeakMap<AssetLike, Promise<Result>>();
  readonly #done = new WeakMap<AssetLike, WeakRef<Result>>();

  get(asset: AssetLike, decode: () => Promise<Result>): Promise<Result> {
    const known = this.#done.get(asset)?.deref();
    if (known) return Promise.resolve(known);
    let result = this.#underWay.get(asset);
    if (!result) {
      result = decode().then((decoded) => {
        this.#done.set(asset, new WeakRef(decoded));
        return decoded;
      });
      this.#underWay.set(asset, result);
      const forget = () => this.#underWay.delete(asset);
      result.then(forget, forget);
    }
    return result;
  }
}

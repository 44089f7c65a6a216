import { builtinAddonManifests } from "../catalogue.ts";
import type { AddonTab } from "./tab.ts";

type Method = (...values: any[]) => unknown;
export type MethodName<Owner> = {
  [Name in keyof Owner]: Owner[Name] extends Method | undefined ? Name : never;
}[keyof Owner];
type MethodOf<Owner, Name extends keyof Owner> = Extract<OmitThisParameter<NonNullable<Owner[Name]>>, Method>;

/** Stands around a method: `next` goes on to the steps of other add-ons and then to the method itself. */
export type Step<Owner, Name extends keyof Owner> = (
  this: Owner,
  next: MethodOf<Owner, Name>,
  ...values: Parameters<MethodOf<Owner, Name>>
) => ReturnType<MethodOf<Owner, Name>>;

interface Entry {
  tab: AddonTab;
  step: (this: unknown, next: Method, ...values: unknown[]) => unknown;
}

const wrapped = new WeakMap<object, Map<PropertyKey, Entry[]>>();

const place = ({ tab }: Entry) => Object.keys(builtinAddonManifests).indexOf(tab._id);

/** Add-ons start in any order. Their steps still run in one: whoever stands later in the list of add-ons comes first. */
export function wrapMethod<Owner extends object, Name extends MethodName<Owner>>(
  tab: AddonTab,
  owner: Owner,
  name: Name,
  step: Step<Owner, Name>,
): void {
  const methods = wrapped.get(owner) ?? new Map<PropertyKey, Entry[]>();
  wrapped.set(owner, methods);
  const entries = methods.get(name) ?? replaceMethod(owner, name);
  methods.set(name, entries);
  entries.unshift({ tab, step: step as Entry["step"] });
  entries.sort((one, other) => place(other) - place(one));
}

function replaceMethod<Owner extends object>(owner: Owner, name: keyof Owner): Entry[] {
  const own = owner[name] as Method;
  const entries: Entry[] = [];
  function run(this: unknown, position: number, values: unknown[]): unknown {
    const entry = entries[position];
    if (!entry) return own.apply(this, values);
    const next = (...given: unknown[]) => run.call(this, position + 1, given);
    return entry.tab.isDisabled ? next(...values) : entry.step.call(this, next, ...values);
  }
  owner[name] = function (this: unknown, ...values: unknown[]) {
    return run.call(this, 0, values);
  } as Owner[keyof Owner];
  return entries;
}

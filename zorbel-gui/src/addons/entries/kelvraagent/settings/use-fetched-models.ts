/*
 * Asks a provider for its models and holds the answer, the chosen model and a status line for a
 * form. Typing goes through a delay and a button can ask at once, but both end in the same
 * request, and each new question first cancels the timer and the request before it. An aborted
 * request may still finish, so its signal is checked before it touches the state.
 */
import { useEffect, useRef, useState } from "react";
import { messageOf } from "../message-of.ts";
import { msg } from "../texts.ts";
import { type FetchedModel, fetchProviderModels } from "./fetch-models.ts";

/** How long somebody may pause while typing a key. */
const PAUSE = 600;

interface Account {
  provider: string;
  baseUrl: string;
  apiKey: string;
}

/**
 * Both the initial state and what a failure or another provider goes back to.
 */
const nothing = { models: [] as FetchedModel[], chosenId: "", status: "" };

/** The models that a provider says it has. Only the latest question counts. */
export function useFetchedModels() {
  const [fetched, setFetched] = useState(nothing);
  const [isBusy, setBusy] = useState(false);
  const asking = useRef<AbortController>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const cancel = () => {
    clearTimeout(timer.current);
    asking.current?.abort();
    setBusy(false);
  };
  // After unmounting neither a waiting timer nor a running request may go on.
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      asking.current?.abort();
    },
    [],
  );

  const fetchNow = async ({ apiKey, baseUrl, provider }: Account, isAsked = true): Promise<void> => {
    // Comes before the check of the key, so that emptying the key also stops a request made with
    // the old one.
    cancel();
    if (!apiKey.trim()) {
      if (isAsked) setFetched((last) => ({ ...last, status: msg("settings.key-first") }));
      return;
    }
    const controller = (asking.current = new AbortController());
    setBusy(true);
    if (isAsked) setFetched((last) => ({ ...last, status: msg("settings.fetching-list") }));
    try {
      const models = await fetchProviderModels(provider, baseUrl, apiKey, controller.signal);
      if (controller.signal.aborted) return;
      const status = msg("settings.fetched", { n: models.length });
      // A choice that was already made stays, even one made while the request ran, since the
      // latest state is read here.
      setFetched((last) => ({ models, chosenId: last.chosenId || models[0]!.id, status }));
    } catch (error) {
      if (controller.signal.aborted) return;
      setFetched({ ...nothing, status: messageOf(error) || msg("settings.fetch-failed-plain") });
    }
    // An aborted request has returned before this line, so it cannot end the busy state of its
    // successor.
    setBusy(false);
  };

  return {
    ...fetched,
    isBusy,
    choose: (chosenId: string) => setFetched((last) => ({ ...last, chosenId })),
    fetchNow,
    /** For each letter of a key that is being typed. */
    fetchSoon: (account: Account) => {
      // Each letter starts the wait anew: with letters at 0 and 500 ms, the request goes out at
      // 1100 ms.
      cancel();
      timer.current = setTimeout(() => void fetchNow(account, false), PAUSE);
    },
    /** The provider is another one. */
    forget: () => {
      cancel();
      setFetched(nothing);
    },
  };
}

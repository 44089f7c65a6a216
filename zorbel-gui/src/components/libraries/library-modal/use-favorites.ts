import { useEffect, useRef, useState } from "react";
import { onStoredElsewhere, readStoredJson, writeStored } from "../../../lib/local-storage.ts";

const keyOf = (libraryId: string) => `pq:library-favorites:${libraryId}`;

export function readFavorites(libraryId: string): readonly string[] {
  const stored = readStoredJson(keyOf(libraryId));
  return Array.isArray(stored) ? stored : [];
}

/** An owner who keeps the favourites himself; they are stored here all the same. */
export interface FavoritesOwner {
  favorites?: readonly string[];
  onFavoritesChange?: (favorites: string[]) => void;
}

/** The starred items of a library, in the order in which they were starred. */
export function useFavorites(libraryId: string, owner: FavoritesOwner) {
  const [initialFavorites] = useState(() => readFavorites(libraryId));
  const [ownFavorites, setOwnFavorites] = useState(initialFavorites);
  const favorites = owner.favorites ?? ownFavorites;

  const storedText = useRef(JSON.stringify(favorites));
  useEffect(() => {
    const text = JSON.stringify(favorites);
    if (text !== storedText.current) writeStored(keyOf(libraryId), text);
    storedText.current = text;
  }, [favorites, libraryId]);

  // Another window's library is open as well. What it stars shows here, and stays when something is starred here.
  const change = owner.onFavoritesChange ?? setOwnFavorites;
  useEffect(
    () => onStoredElsewhere(keyOf(libraryId), () => change([...readFavorites(libraryId)])),
    [libraryId, change],
  );

  const toggleFavorite = (name: string) => {
    const others = favorites.filter((favorite) => favorite !== name);
    const changed = others.length < favorites.length ? others : [...favorites, name];
    change(changed);
  };
  return { favorites, initialFavorites, toggleFavorite };
}

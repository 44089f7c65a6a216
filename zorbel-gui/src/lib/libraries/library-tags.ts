/*
 * Builds the lists of filter buttons for the sprite, backdrop, sound and tutorial libraries. One
 * table holds a translatable message for each tag, and a small helper turns chosen names from it
 * into tag and label pairs. The lists are built once, when the module loads, and hold descriptors
 * rather than finished texts, so the language is chosen where a label is formatted.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";

/** What a button of a library narrows the list to. */
export interface LibraryTag {
  /** In lower case, as in the entries. */
  tag: string;
  /**
   * A descriptor has to go through react-intl before it can be shown, while a string is already
   * text. The lists below hold descriptors, but code that takes any LibraryTag must handle both.
   */
  intlLabel: string | MessageDescriptor;
}

/**
 * The keys are the tag values themselves, not mere handles: renaming one changes what library
 * entries are compared with, while changing an id cuts the label off from its translations. Ids
 * and wordings are written out literally so that tools can gather them from the source.
 */
const libraryTagMessages = defineMessages({
  animals: { id: "gui.libraryTags.animals", defaultMessage: "Animals", description: "Button of a library" },
  dance: { id: "gui.libraryTags.dance", defaultMessage: "Dance", description: "Button of a library" },
  effects: { id: "gui.libraryTags.effects", defaultMessage: "Effects", description: "Button of a library" },
  fantasy: { id: "gui.libraryTags.fantasy", defaultMessage: "Fantasy", description: "Button of a library" },
  fashion: { id: "gui.libraryTags.fashion", defaultMessage: "Fashion", description: "Button of a library" },
  food: { id: "gui.libraryTags.food", defaultMessage: "Food", description: "Button of a library" },
  indoors: { id: "gui.libraryTags.indoors", defaultMessage: "Indoors", description: "Button of a library" },
  loops: { id: "gui.libraryTags.loops", defaultMessage: "Loops", description: "Button of a library" },
  music: { id: "gui.libraryTags.music", defaultMessage: "Music", description: "Button of a library" },
  notes: { id: "gui.libraryTags.notes", defaultMessage: "Notes", description: "Button of a library" },
  outdoors: { id: "gui.libraryTags.outdoors", defaultMessage: "Outdoors", description: "Button of a library" },
  patterns: { id: "gui.libraryTags.patterns", defaultMessage: "Patterns", description: "Button of a library" },
  people: { id: "gui.libraryTags.people", defaultMessage: "People", description: "Button of a library" },
  percussion: { id: "gui.libraryTags.percussion", defaultMessage: "Percussion", description: "Button of a library" },
  space: { id: "gui.libraryTags.space", defaultMessage: "Space", description: "Button of a library" },
  sports: { id: "gui.libraryTags.sports", defaultMessage: "Sports", description: "Button of a library" },
  underwater: { id: "gui.libraryTags.underwater", defaultMessage: "Underwater", description: "Button of a library" },
  voice: { id: "gui.libraryTags.voice", defaultMessage: "Voice", description: "Button of a library" },
  wacky: { id: "gui.libraryTags.wacky", defaultMessage: "Wacky", description: "Button of a library" },
  animation: { id: "gui.libraryTags.animation", defaultMessage: "Animation", description: "Button of a library" },
  art: { id: "gui.libraryTags.art", defaultMessage: "Art", description: "Button of a library" },
  games: { id: "gui.libraryTags.games", defaultMessage: "Games", description: "Button of a library" },
  stories: { id: "gui.libraryTags.stories", defaultMessage: "Stories", description: "Button of a library" },
  letters: { id: "gui.libraryTags.letters", defaultMessage: "Letters", description: "Button of a library" },
  nature: { id: "gui.libraryTags.nature", defaultMessage: "Nature", description: "Button of a library" },
  places: { id: "gui.libraryTags.places", defaultMessage: "Places", description: "Button of a library" },
  things: { id: "gui.libraryTags.things", defaultMessage: "Things", description: "Button of a library" },
  vehicles: { id: "gui.libraryTags.vehicles", defaultMessage: "Vehicles", description: "Button of a library" },
});

/**
 * Accepts just the keys of the table, so a misspelt tag or one without a label fails the type
 * check. The order of the arguments becomes the order of the list. For example, tagList("art")
 * gives one entry with the tag "art" and the descriptor whose id is "gui.libraryTags.art".
 */
const tagList = (...names: (keyof typeof libraryTagMessages)[]): LibraryTag[] =>
  names.map((tag) => ({ tag, intlLabel: libraryTagMessages[tag] }));

/** For sprites and for costumes. */
export const spriteTags = tagList(
  "animals",
  "people",
  "fantasy",
  "dance",
  "music",
  "sports",
  "food",
  "fashion",
  "vehicles",
  "nature",
  "places",
  "things",
  "letters",
);

/**
 * "fantasy", "music" and "sports" are also sprite tags and share their descriptors, so a new
 * wording for one of them changes both libraries.
 */
export const backdropTags = tagList(
  "fantasy",
  "music",
  "sports",
  "outdoors",
  "indoors",
  "space",
  "underwater",
  "patterns",
);

/**
 * "space" and "sports" share their labels with the backdrops, "animals" and "sports" with the
 * sprites.
 */
export const soundTags = tagList(
  "animals",
  "effects",
  "loops",
  "notes",
  "percussion",
  "space",
  "sports",
  "voice",
  "wacky",
);

/**
 * "music" is the one tag here that other lists use too, so the rest can be reworded without
 * touching another library.
 */
export const tutorialTags = tagList("animation", "art", "music", "games", "stories");

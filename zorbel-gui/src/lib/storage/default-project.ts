/*
 * Supplies the assets of the default project with names from the given translator. When an archive
 * ships, its project text is parsed, known names are exchanged and the text is written back;
 * otherwise a template is filled in and delivered with its two pictures. GUIStorage files each
 * result under its id and calls again when the translator changes, so nothing here keeps a
 * language.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";
import {
  AssetType,
  changeDefaultProject,
  DataFormat,
  defaultBackdropSvg,
  defaultCostumeSvg,
  defaultProjectArchive,
  EMPTY_BACKDROP_ID,
} from "#runtime/storage/index.ts";
import { sharedMessages } from "../shared-messages.ts";

/**
 * The values fill placeholders in the message, such as {index}.
 */
export type Translator = (message: MessageDescriptor, values?: Record<string, string | number>) => string;

/**
 * Stands on its own because both the shipped archive and the template use it.
 */
const variableMessage: MessageDescriptor = {
  id: "gui.defaultProject.variable",
  defaultMessage: "my variable",
  description: "Name of the variable that a new project has",
};

/** What the project that ships calls its things. */
const shippedNames: Record<string, MessageDescriptor> = {
  "my variable": variableMessage,
  ...defineMessages({
    hills: { id: "gui.defaultProject.hills", defaultMessage: "hills", description: "Name of a backdrop" },
    "wings up": {
      id: "gui.defaultProject.wingsUp",
      defaultMessage: "wings up",
      description: "Name of a bird's costume",
    },
    "wings down": {
      id: "gui.defaultProject.wingsDown",
      defaultMessage: "wings down",
      description: "Name of a bird's costume",
    },
    chirp: { id: "gui.defaultProject.chirp", defaultMessage: "chirp", description: "Name of a bird's sound" },
  }),
};

/** A variable is a list of its name and its value. */
const translateNames = (project: string, translate: Translator): string =>
  JSON.stringify(
    JSON.parse(project, (key, value) =>
      (key === "name" || key === "0") && Object.hasOwn(shippedNames, value) ? translate(shippedNames[value]!) : value,
    ),
  );

/**
 * Joins the sprite's costume in the template to the drawing delivered beside it; both places must
 * use the same id.
 */
const COSTUME_ID = "927d672925e7b99f7813735c484c6922";
/**
 * The key of the variable, not its label: it stays the same in every language, while the name
 * stored under it is translated.
 */
const VARIABLE_ID = "`jEk@4|i[#Fk?(8x)AV.-my variable";

/**
 * Turns "backdrop{index}" with an index of 1 into "backdrop1". Every placeholder needs its value,
 * since a missing one would come out as the word undefined.
 */
const inEnglish: Translator = ({ defaultMessage }, values = {}) =>
  String(defaultMessage).replace(/\{(\w+)\}/g, (_all, name) => String(values[name]));

/**
 * Built anew at each call, because the names depend on the translator. Costumes point to their
 * pictures only by id and file name.
 */
function projectTemplate(translate: Translator) {
  const index = 1;
  return {
    targets: [
      {
        isStage: true,
        name: "Stage",
        variables: { [VARIABLE_ID]: [translate(variableMessage), 0] },
        lists: {},
        broadcasts: {},
        blocks: {},
        currentCostume: 0,
        costumes: [
          {
            assetId: EMPTY_BACKDROP_ID,
            name: translate(sharedMessages.backdrop, { index }),
            md5ext: `${EMPTY_BACKDROP_ID}.svg`,
            dataFormat: "svg",
            rotationCenterX: 240,
            rotationCenterY: 180,
          },
        ],
        sounds: [],
        volume: 100,
      },
      {
        isStage: false,
        name: translate(sharedMessages.sprite, { index }),
        variables: {},
        lists: {},
        broadcasts: {},
        blocks: {},
        comments: {},
        currentCostume: 0,
        costumes: [
          {
            assetId: COSTUME_ID,
            name: translate(sharedMessages.costume, { index }),
            bitmapResolution: 1,
            md5ext: `${COSTUME_ID}.svg`,
            dataFormat: "svg",
            rotationCenterX: 30.74937882782359,
            rotationCenterY: 58.864768144346826,
          },
        ],
        sounds: [],
        volume: 100,
        visible: true,
        x: 0,
        y: 0,
        size: 100,
        direction: 90,
        draggable: false,
        rotationStyle: "all around",
      },
    ],
    meta: { semver: "3.0.0", vm: "0.1.0", agent: "" },
  };
}

/**
 * The assets of the project that a new window shows: the archive that ships, which stands under the format of project
 * texts, or a plain project where none ships.
 */
export function builtInDefaultProject(translate: Translator = inEnglish) {
  // An empty archive means that none ships. In the other case names are matched whole, under the
  // key "name" or as the first element of a list, so a variable stored as ["my variable", 0]
  // changes its name and keeps its value.
  if (defaultProjectArchive.length > 0) {
    const data = changeDefaultProject((project) => translateNames(project, translate));
    return [{ id: 0, type: AssetType.Project, format: DataFormat.JSON, data }];
  }
  // The project goes under id 0, where the storage looks for the default one. The pictures must
  // carry the ids that the template's costumes name, or these would not be found.
  return [
    { id: 0, type: AssetType.Project, format: DataFormat.JSON, data: JSON.stringify(projectTemplate(translate)) },
    { id: EMPTY_BACKDROP_ID, type: AssetType.ImageVector, format: DataFormat.SVG, data: defaultBackdropSvg },
    { id: COSTUME_ID, type: AssetType.ImageVector, format: DataFormat.SVG, data: defaultCostumeSvg },
  ];
}

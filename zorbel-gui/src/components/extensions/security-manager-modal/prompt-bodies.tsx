/*
 * Draws what a security prompt says above its buttons, with one component for each kind of prompt,
 * gathered in a table under that kind. Prompts that need only fixed sentences and perhaps an
 * address come from one factory; those with code, a file name or a choice have a component of
 * their own. Where an extension or an embed is named by its address, a data address is shown as
 * code and another one as an address. The bodies decide nothing: ticks leave through callbacks in
 * the props, and the only state kept here is whether a piece of code is unfolded.
 */
import { type ComponentType, useId, useState } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import { isDataAddress } from "#runtime/util/data-address.ts";
import { Notice } from "#widgets/dialogs/notice.tsx";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import type { SecurityPromptData, SecurityPromptType } from "../../../lib/security/prompts.ts";
import { Code, DataURLCode, FileName, URLDisplay } from "./displays.tsx";
import { isExecutable } from "./file-names.ts";
import styles from "./security-manager-modal.module.css";

/** Letters of an address among others. */
const LONGEST_IN_LIST = 70;

/**
 * One note to translators for all messages of this table except the tick box. The messages written
 * inline further down repeat these words as a literal, so a change here has to be made there as
 * well to keep them alike.
 */
const description = "Question whether an extension may do something";

/**
 * The keys are names for this code alone, while translations are found by the ids. A key can
 * therefore be renamed together with its uses, but a changed id loses its translations and falls
 * back to the default text.
 */
const messages = defineMessages({
  embedded: {
    id: "pq.loadExtension.embedded",
    defaultMessage: "The project wants to load a custom extension with the code:",
    description,
  },
  url: {
    id: "pq.loadExtension.url",
    defaultMessage: "The project wants to load a custom extension from the URL:",
    description,
  },
  code: { id: "pq.loadExtension.code", defaultMessage: "Code in the project", description },
  unsandboxed: { id: "pq.loadExtension.unsandboxed", defaultMessage: "Run without sandbox", description: "Tick box" },
  unsandboxedWarning: {
    id: "pq.loadExtension.unsandboxedWarning",
    defaultMessage:
      "Loading extensions without the sandbox is dangerous. It will be able to corrupt your project, delete your settings, phish for passwords, and other bad things. The {APP_NAME} developers are not responsible for any resulting issues.",
    description,
  },
  sandboxed: {
    id: "pq.loadExtension.sandboxed",
    defaultMessage:
      "While the code will be sandboxed, it will still have access to information about your device such as your IP and general location. Make sure you trust the author of this extension before continuing.",
    description,
  },
  runCode: {
    id: "pq.runCode.title",
    defaultMessage: "The project wants to run this JavaScript code, which stands in its comments:",
    description,
  },
  runCodeWarning: {
    id: "pq.runCode.warning",
    defaultMessage:
      "This code runs without a sandbox. It can change your projects and settings. Allow it only if you trust its author.",
    description,
  },
  fetch: { id: "pq.fetch.title", defaultMessage: "The project wants to connect to the website:", description },
  why: {
    id: "pq.securityManager.why",
    defaultMessage:
      "This could be used to download images or sounds, implement multiplayer, access an API, or for malicious purposes. This will share your IP address, general location, and possibly other data with the website.",
    description,
  },
  trust: {
    id: "pq.securityManager.trust",
    defaultMessage: "If allowed, further requests to the same website will be automatically allowed.",
    description,
  },
  openWindow: {
    id: "pq.openWindow.title",
    defaultMessage: "The project wants to open a new window or tab with the URL:",
    description,
  },
  openWindowDangerous: {
    id: "pq.openWindow.dangerous",
    defaultMessage:
      "This website has not been reviewed by the {APP_NAME} developers. It may contain dangerous or malicious code.",
    description,
  },
  redirect: {
    id: "pq.redirect.title",
    defaultMessage: "The project wants to navigate this tab to the URL:",
    description,
  },
  redirectDangerous: {
    id: "pq.redirect.dangerous",
    defaultMessage:
      "This website has not been reviewed by the {APP_NAME} developers. It may contain dangerous or malicious code.",
    description,
  },
  recordAudio: {
    id: "pq.recordAudio.title",
    defaultMessage:
      "The project wants to record audio from your microphone. This could include a text transcript or raw audio data. The project may be able to share audio with other users or servers.",
    description,
  },
  recordAudioPermission: {
    id: "pq.recordAudio.permission",
    defaultMessage:
      "If allowed, you may be prompted to enable microphone access by your browser, and further microphone access will be automatically allowed.",
    description,
  },
  recordVideo: {
    id: "pq.recordVideo.title",
    defaultMessage:
      "The project wants to record video from your camera. The project may be able to share images with other users or servers.",
    description,
  },
  recordVideoPermission: {
    id: "pq.recordVideo.permission",
    defaultMessage:
      "If allowed, you may be prompted to enable camera access by your browser, and further camera access will be automatically allowed.",
    description,
  },
  clipboard: {
    id: "pq.clipboard.title",
    defaultMessage: "The project wants to read data from your clipboard.",
    description,
  },
  clipboardDanger: {
    id: "pq.clipboard.danger",
    defaultMessage:
      "If your clipboard contains things like passwords, the project may be able to share those with other users or servers.",
    description,
  },
  clipboardPermission: {
    id: "pq.clipboard.permission",
    defaultMessage:
      "Clipboard access may not work in some browsers. If allowed, further clipboard reads will be automatically allowed.",
    description,
  },
  notify: { id: "pq.notify.title", defaultMessage: "The project wants to display notifications.", description },
  notifyPermission: {
    id: "pq.notify.permission",
    defaultMessage:
      "If allowed, you may be prompted to enable notifications by your browser, and further notifications will be automatically allowed.",
    description,
  },
  geolocate: { id: "pq.geolocate.title", defaultMessage: "The project wants to know your location.", description },
  geolocatePermission: {
    id: "pq.geolocate.permission",
    defaultMessage: "If allowed, you may be prompted to allow location access by your browser.",
    description,
  },
  embedCode: {
    id: "pq.embed.title1",
    defaultMessage: "The project wants to embed HTML content over the stage:",
    description,
  },
  embedSite: {
    id: "pq.embed.title2",
    defaultMessage: "The project wants to embed remote content over the stage:",
    description,
  },
  embedRisks: {
    id: "pq.embed.risks",
    defaultMessage:
      "While the embed will be sandboxed, it will still have access to information about your device such as your IP and general location.",
    description,
  },
  embedPersistent: {
    id: "pq.embed.persistent",
    defaultMessage: "If allowed, further embeds to the same site will be automatically allowed.",
    description,
  },
  downloadDanger: {
    id: "pq.download.danger",
    defaultMessage: "This file has not been reviewed by the {APP_NAME} developers.",
    description,
  },
  downloadExecutable: {
    id: "pq.download.executable",
    defaultMessage: "This is an executable file format that may contain malicious code if you run it.",
    description,
  },
});

/**
 * Taken from the table, so that a misspelt name given to Paragraph or textBody fails the type
 * check. textBody also uses the names after its title as React keys, so none of those may appear
 * twice in one prompt.
 */
type MessageName = keyof typeof messages;
/**
 * Ties a body to the data of its own kind. Through this the table at the end rejects a body that
 * needs props which the prompts of that kind don't carry, for example one that reads a name under
 * Fetch.
 */
type Body<Type extends SecurityPromptType> = ComponentType<SecurityPromptData[Type]>;

/**
 * Passes no values to the message. That is why the sentences with the number of extensions and
 * with the file name are written out in their bodies instead of going through here.
 */
const Paragraph = ({ text }: { text: MessageName }) => (
  <p>
    <FormattedMessage {...messages[text]} />
  </p>
);

/** Some paragraphs, the address after the first one. */
const textBody =
  (title: MessageName, ...others: MessageName[]) =>
  ({ url }: { url?: string }) => (
    <>
      <Paragraph text={title} />
      {url !== undefined && <URLDisplay url={url} />}
      {others.map((text) => (
        <Paragraph key={text} text={text} />
      ))}
    </>
  );

/**
 * Picked from the data for a single extension, but the body for several hands over its remaining
 * props too, so both kinds of data have to keep these two names and fit their types.
 */
type SandboxChoiceProps = Pick<SecurityPromptData["LoadExtension"], "onChangeUnsandboxed" | "unsandboxed">;

/**
 * The tick box appears only if there is a callback to report to, whereas the text below follows
 * the flag alone: without a callback and with the flag set, the danger notice still shows, just
 * with no way to untick. The box keeps no state, so it changes only once the caller passes a new
 * flag. Exactly one of the two texts is on the screen, so the wording matches the mode that would
 * be allowed.
 */
const SandboxChoice = ({ onChangeUnsandboxed, unsandboxed }: SandboxChoiceProps) => (
  <>
    {onChangeUnsandboxed && (
      <label className={styles.choice}>
        <Checkbox checked={unsandboxed} onChange={onChangeUnsandboxed} />
        <FormattedMessage {...messages.unsandboxed} />
      </label>
    )}
    {unsandboxed ? (
      <Notice tone="danger">
        <FormattedMessage {...messages.unsandboxedWarning} />
      </Notice>
    ) : (
      <Paragraph text="sandboxed" />
    )}
  </>
);

/**
 * The heading and the display have to come from the same test, or the prompt would announce code
 * and show an address. What remains after taking out the address goes to the sandbox choice
 * untouched.
 */
const LoadExtensionPromptBody: Body<"LoadExtension"> = ({ url, ...choice }) => (
  <>
    <Paragraph text={isDataAddress(url) ? "embedded" : "url"} />
    {isDataAddress(url) ? <DataURLCode url={url} /> : <URLDisplay url={url} />}
    <SandboxChoice {...choice} />
  </>
);

/** Shown on demand: a project may bring many, and each may be long. */
function CodeDetails({ url }: { url: string }) {
  // Follows the element's own state, which the browser changes on a click; no open attribute is
  // passed, so React never sets it. Without this flag the code would be rendered even while
  // folded, because a closed details element hides its children but doesn't keep React from
  // building them. Folding it again removes the code.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <details onToggle={({ currentTarget }) => setIsOpen(currentTarget.open)}>
      <summary>
        <FormattedMessage {...messages.code} />
      </summary>
      {isOpen && <DataURLCode url={url} />}
    </details>
  );
}

/**
 * One row in the list of extensions. It owns no choice, only the wish to change one.
 */
interface WishProps {
  isWanted: boolean;
  url: string;
  /**
   * Gets the new state of the box, not the former one, and the address along with it, so that one
   * function can serve all rows.
   */
  onChoose: (url: string, isWanted: boolean) => void;
}

/**
 * The box is named by what stands beside it: the address, or the summary and the unfolded code of
 * a data address.
 */
function Wish({ isWanted, url, onChoose }: WishProps) {
  // Each row needs an id of its own, or all boxes would take their name from the first row. The
  // address can't serve as id, since aria-labelledby reads blanks as separators between several
  // ids.
  const id = useId();
  return (
    <li>
      <Checkbox aria-labelledby={id} checked={isWanted} onChange={({ target }) => onChoose(url, target.checked)} />
      <div id={id}>
        {isDataAddress(url) ? <CodeDetails url={url} /> : <URLDisplay longest={LONGEST_IN_LIST} url={url} />}
      </div>
    </li>
  );
}

/**
 * The set holds refusals, so an address that isn't in it is ticked. With the addresses a and b and
 * only b in the set, a is ticked and b is not, while the heading still counts 2. Addresses are the
 * React keys and also what the set is asked for, so they should be distinct: two equal ones would
 * share a key and a tick. The sandbox choice stands once below the list and holds for all of it.
 */
const LoadExtensionsPromptBody: Body<"LoadExtensions"> = ({ unwanted, urls, onChoose, ...choice }) => (
  <>
    <p>
      <FormattedMessage
        defaultMessage="The project wants to load {count} custom extensions:"
        description="Question whether an extension may do something"
        id="pq.loadExtension.several"
        values={{ count: urls.length }}
      />
    </p>
    <ul className={styles.list}>
      {urls.map((url) => (
        <Wish isWanted={!unwanted.has(url)} key={url} url={url} onChoose={onChoose} />
      ))}
    </ul>
    <SandboxChoice {...choice} />
  </>
);

/**
 * The pieces are trimmed only at their ends and set apart by an empty line, so indentation inside
 * a piece survives: " a();\n" and "b();" become "a();\n\nb();". There is no sandbox choice here,
 * hence the warning is unconditional.
 */
const RunCodePromptBody: Body<"RunCode"> = ({ code }) => (
  <>
    <Paragraph text="runCode" />
    <Code text={code.map((each) => each.trim()).join("\n\n")} />
    <Notice tone="danger">
      <FormattedMessage {...messages.runCodeWarning} />
    </Notice>
  </>
);

/**
 * The promise about further embeds speaks of the same site. A data address has no site, so that
 * sentence is left out for it, while the risks are named in both cases.
 */
const EmbedPromptBody: Body<"Embed"> = ({ url }) => (
  <>
    <Paragraph text={isDataAddress(url) ? "embedCode" : "embedSite"} />
    {isDataAddress(url) ? <DataURLCode url={url} /> : <URLDisplay url={url} />}
    <Paragraph text="embedRisks" />
    {!isDataAddress(url) && <Paragraph text="embedPersistent" />}
  </>
);

/**
 * The test for programs gets the full name and not the shortened one on the screen, so cutting a
 * name can't hide the warning. Only the last ending counts: "photo.png.exe" is warned about,
 * "setup.exe.png" is not.
 */
const DownloadPromptBody: Body<"Download"> = ({ name }) => (
  <>
    <p>
      <FormattedMessage
        defaultMessage="The project wants to download a file to your computer. It will be saved as {name} in your downloads folder."
        description="Question whether an extension may do something"
        id="pq.download.file"
        values={{ name: <FileName name={name} /> }}
      />
    </p>
    <Paragraph text="downloadDanger" />
    {isExecutable(name) && <Paragraph text="downloadExecutable" />}
  </>
);

/** What each kind of prompt says above its buttons. */
export const promptBodies: { [Type in SecurityPromptType]: Body<Type> } = {
  LoadExtension: LoadExtensionPromptBody,
  LoadExtensions: LoadExtensionsPromptBody,
  RunCode: RunCodePromptBody,
  Fetch: textBody("fetch", "why", "trust"),
  OpenWindow: textBody("openWindow", "openWindowDangerous"),
  Redirect: textBody("redirect", "redirectDangerous"),
  RecordAudio: textBody("recordAudio", "recordAudioPermission"),
  RecordVideo: textBody("recordVideo", "recordVideoPermission"),
  ReadClipboard: textBody("clipboard", "clipboardDanger", "clipboardPermission"),
  Notify: textBody("notify", "notifyPermission"),
  Geolocate: textBody("geolocate", "geolocatePermission"),
  Embed: EmbedPromptBody,
  Download: DownloadPromptBody,
};

import type { PackagerOperations, ProjectFile } from "#bridge/types.ts";
import { cloudBuild } from "#distribution/cloud-build.ts";
import { BRAND } from "#distribution/product.ts";
import { ruleForAsset } from "../library-files.ts";
import type { PageRequest, RequestRule } from "../shell/types.ts";
import { AppWindow, answers } from "./app-window.ts";

/** Stands for the token in the page's requests. The token itself never leaves this process but for the code host. */
const PLACEHOLDER = "kept-by-the-application";

const token = (): string => process.env.PACKAGER_GITHUB_TOKEN || process.env.GH_TOKEN || "";
/** Companies may have a code host of their own. */
const githubApi = (): string => (process.env.PACKAGER_GITHUB_API || cloudBuild.restBaseUrl).replace(/\/+$/, "");

/** The page that turns a project into a program. It begins with that of the editor window that opened it. */
export class PackagerWindow extends AppWindow {
  protected override readonly readsForeignAnswers = true;

  constructor(private readonly importFrom: () => Promise<ProjectFile>) {
    super({
      kind: "packager",
      address: "pq-packager://./",
      size: { width: 800, height: 700 },
      title: `${BRAND} Packager`,
      fixedTitle: true,
    });
  }

  override bridgeValues() {
    const githubUser = process.env.PACKAGER_GITHUB_USER ?? "";
    return { environment: { githubUser, githubToken: token() ? PLACEHOLDER : "", githubApi: githubApi() } };
  }

  protected operations() {
    return answers<PackagerOperations>({
      importProject: () =>
        this.importFrom().catch(() => {
          throw new Error("Failed to import");
        }),
    });
  }

  override onBeforeRequest({ url }: PageRequest): Promise<RequestRule> {
    return ruleForAsset(url);
  }

  override onBeforeSendHeaders({ fromPage, url }: PageRequest, headers: Record<string, string>) {
    if (!fromPage || !url.startsWith(`${githubApi()}/`)) return headers;
    return Object.fromEntries(
      Object.entries(headers).map(([name, value]) => [name, value.replace(PLACEHOLDER, token)]),
    );
  }

  /** Packages may be made of whatever the page can reach, and the code host's answers are read. */
  override onHeadersReceived(_request: PageRequest, headers: Record<string, string>): Record<string, string> {
    const { "access-control-allow-credentials": _credentials, ...rest } = headers;
    return { ...rest, "access-control-allow-origin": "*", "access-control-expose-headers": "*" };
  }
}

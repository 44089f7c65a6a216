// A distribution in which every address is set. To be imported before the code that reads them.

import { runtimeArchives } from "../desktop-runtimes.ts";
import { addresses } from "../product.ts";

const website = "https://kelvra.example";

Object.assign(addresses, {
  website,
  chat: `${website}/chat`,
  unsharedProjectsHelp: `${website}/help/unshared-projects`,
  extensionGallery: "https://extensions.kelvra.example/",
  otherGalleries: {
    kelvra: "https://gallery.kelvra.example/",
    holver: "https://holver.example/",
    quillon: "https://quillon.example/",
    astra: "https://astra.example/",
    prismMod: "https://prismmod.example/",
  },
  vantle: { api: "https://api.vantle.example/", site: "https://vantle.example/" },
  projectPages: ["https://zorbel.example/projects/"],
} satisfies Partial<typeof addresses>);

runtimeArchives.mirrors = ["https://packager-1.kelvra.example/", "https://packager-2.kelvra.example/"];

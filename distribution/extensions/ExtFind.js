// Leads to the extension finder. The address is that of `extensionFinder` in product.ts.

class ExtensionFinder {
  getInfo() {
    const isChinese = navigator.language.startsWith("zh");
    return {
      id: "extfind",
      name: "ExtFind",
      blocks: [{ blockType: "button", text: isChinese ? "打开 ExtFind" : "Open ExtFind", func: "open" }],
    };
  }

  open() {
    Zorbel.openWindow("https://extfind.example/");
  }
}

Zorbel.extensions.register(new ExtensionFinder());

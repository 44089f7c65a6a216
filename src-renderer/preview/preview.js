// Waits for a packaged page and then becomes it.
(() => {
  const { opener } = window;
  document.title = decodeURIComponent(location.hash.slice(1)) || document.title;

  const showError = (text) => {
    document.getElementById("bar").hidden = true;
    document.getElementById("error").hidden = false;
    document.getElementById("message").textContent = `Error: ${text}`;
  };
  const show = async (blob) => {
    window.removeEventListener("message", listen);
    try {
      const page = await blob.text();
      // For when the user reloads it: the other window is out of reach by then.
      history.replaceState(blob, "");
      // The project has no business with the window that opened this one.
      window.opener = null;
      document.open();
      document.write(page);
      document.close();
    } catch (error) {
      showError(`Something went wrong reading the file: ${error}`);
    }
  };
  const listen = ({ data, source }) => {
    if (source !== opener || !data) return;
    if (data.isUnwanted) window.close();
    else if (data.blob) void show(data.blob);
    else if (typeof data.progress === "number")
      document.getElementById("inner").style.width = `${data.progress * 100}%`;
  };
  if (history.state instanceof Blob) {
    void show(history.state);
    return;
  }
  if (!opener) {
    showError("Can't communicate with main page.");
    return;
  }
  window.addEventListener("message", listen);
  opener.postMessage({ preview: "hello" }, "*");
})();

/*
 * Holds the Simplified Chinese texts under the same ids, and in the same order, as the English
 * table, which makes the two easy to compare side by side. The import is of a type alone and is
 * erased at run time, so loading this table loads no other module. Values are plain strings, and
 * the names in braces are the same as in English because they are matched by spelling, not
 * translated.
 */
import type { TextId } from "./index.ts";

/**
 * With literal ids in `TextId`, the Record type makes the compiler report an id that is left out
 * as well as one that is misspelt, so a new text needs an entry here too. It does not look into
 * the values: a gap written as {name} in English but translated or dropped here would compile and
 * then show up wrong. A gap may move within its sentence, as {distribution} does, to suit Chinese
 * word order. Quotation marks inside a text are the curly ones, as around “文档”, and so do not end
 * the string.
 */
export const zhCn: Record<TextId, string> = {
  direction: "ltr",

  "prompt.ok": "确定",
  "prompt.cancel": "取消",

  "unload.message": "确定要退出吗？",
  "unload.detail": "未保存的更改将会丢失。",
  "unload.stay": "留下",
  "unload.leave": "离开",

  "in-app-about.desktop-settings": "桌面设置",
  "in-app-about.privacy": "隐私政策",
  "in-app-about.about": "关于",
  "in-app-about.source-code": "源代码",

  "files.svg": "SVG 图像",
  "files.png": "PNG 图像",
  "files.wav": "WAV 声音",
  "files.sprite3": "Zorbel 3 角色",
  "files.txt": "文本文档",
  "files.webm": "WebM 视频",
  "files.zip": "Zip 文件",
  "files.html": "HTML 文档",

  "file-dialog.project": "Zorbel 3 项目",
  "file-dialog.refused": "项目不能保存在此文件夹中，因为更新会清空它。请选择其他文件夹。",
  "file-dialog.replace": "名为 {name} 的文件已存在。要替换它吗？",
  "file-dialog.replace-detail": "它的内容将会丢失。",
  "file-dialog.replace-button": "替换",
  "file-dialog.write-failed": "文件无法保存。",
  "file-dialog.name": "名称",
  "file-dialog.save": "保存",
  "file-dialog.new-folder": "新建文件夹",
  "file-dialog.folder-name": "新文件夹的名称",
  "file-dialog.create": "创建",
  "file-dialog.empty": "这里没有此类文件",
  "file-dialog.unreadable": "无法打开此文件夹",

  "permission.audio-denied": "麦克风被阻止",
  "permission.audio-denied-description": "系统不允许此应用使用麦克风。请在系统设置中允许，然后重试。",
  "permission.video-denied": "摄像头被阻止",
  "permission.video-denied-description": "系统不允许此应用使用摄像头。请在系统设置中允许，然后重试。",
  "permission.macos-help": "在 macOS 上：系统设置 → 隐私与安全性 → 麦克风或摄像头。",

  "addon-settings.title": "插件设置",
  "packager.loading-preview": "加载中...",

  "about.title": "关于",
  "about.description": "用积木制作游戏、故事和动画。",
  "about.version": "版本",
  "about.distribution": "发行渠道",
  "about.platform": "系统",
  "about.browser": "显示引擎",

  "desktop-settings.title": "桌面设置",
  "desktop-settings.updates": "通知我",
  "desktop-settings.updates-stable": "新版本",
  "desktop-settings.updates-unstable": "新版本和预览版",
  "desktop-settings.updates-security": "仅安全更新",
  "desktop-settings.updates-never": "不通知更新",
  "desktop-settings.graphics-acceleration": "图形加速",
  "desktop-settings.graphics-acceleration-help": "如果舞台闪烁或空白，请将其关闭。项目会因此变慢。",
  "desktop-settings.restart-help": "下次启动时生效。",
  "desktop-settings.restart": "立即重启",
  "desktop-settings.data-folder": "打开数据文件夹",
  "desktop-settings.data-folder-help": "设置、日志以及你自己的 userscript.js 和 userstyle.css。",

  "file-access.title": "无法读取文件",
  "file-access.message": "系统不允许此应用读取：",
  "file-access.help": "请将文件移到你自己的文件夹（例如“文档”），或在系统设置中允许访问，然后重新打开。",
  "file-access.help-distribution":
    "此应用以 {distribution} 形式发布，因此可读取的文件夹受到限制。请在 {distribution} 的设置中允许更多文件夹。",

  "migrate.title": "请稍候",
  "migrate.message": "正在为此版本准备你的数据。请不要关闭此窗口。",

  "privacy.title": "隐私政策",
  "privacy.summary": "你的项目保留在这台电脑上。此应用不收集使用数据。",
  "privacy.projects": "项目",
  "privacy.projects-text": "项目、造型和录音只保存在你选择的位置。还原点、书包和设置保存在此应用的数据文件夹中。",
  "privacy.network": "网络连接",
  "privacy.network-text":
    "此应用只为你使用的内容连接互联网：从网址打开的项目、扩展及其图库，以及项目或扩展所连接的服务。它们会看到你的网络地址。",
  "privacy.updates": "更新",
  "privacy.updates-text": "如果开启了更新通知，每次启动时会获取一份版本列表。不会发送任何关于你的信息。",

  "security-prompt.title": "允许吗？",
  "security-prompt.read-clipboard": "项目想读取你的剪贴板，即你最近在任何程序中复制的内容。仅在你信任该项目时允许。",
  "security-prompt.notifications": "项目想在你的桌面上显示通知。",
  "security-prompt.until": "此选择在你关闭应用之前有效。",
  "security-prompt.allow": "允许",
  "security-prompt.deny": "不允许",

  "update.title": "有新版本",
  "update.title-unsafe": "请立即更新",
  "update.message": "可以下载版本 {latest}。你当前使用 {current}。",
  "update.message-unsafe": "版本 {current} 存在已知的安全问题。版本 {latest} 已修复。",
  "update.download": "下载",
  "update.ignore": "跳过此版本",
  "update.later": "稍后",
};

#include "Hosts/HelperProgram.h"

#include "Extensions/ExtensionEnvironment.h"
#include "Extensions/ExtensionPaths.h"
#include "Processes/ChildProgram.h"
#include "Text/Utf8.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

HelperProgram::Answer HelperProgram::answerTo(const QByteArray& request, std::stop_token stop) const
{
    if (!ExtensionPaths::isExecutableFile(path))
        throw Error(HostClientError::helperUnavailable);
    if (request.size() > maximumRequestBytes)
        throw Error(HostClientError::requestEncodingFailed);
    const ChildProgram helper{
        .program = QFileInfo(path).absoluteFilePath(), // it starts its runner by this
        .environment = extensionEnvironment(),
        .input = request,
        .timeLimit = std::nullopt,
        .maximumOutputBytes = maximumResponseBytes,
        .keptErrorBytes = 512,
    };
    try {
        const ChildProgramResult result = helper.run(stop);
        return {result.output, decodeUtf8(result.errorOutput).value_or(QString())};
    } catch (const Error<ChildProgramError>& error) {
        if (error.kind == ChildProgramError::outputTooLarge)
            throw UnusableResponse{u"oversized %1 response"_s.arg(name)};
        throw Error(error.kind == ChildProgramError::cancelled ? HostClientError::cancelled
                                                               : HostClientError::helperLaunchFailed);
    }
}
